// Finds what the app shows, in its own code: also what no test ever brings to the screen.
import { readdirSync, readFileSync } from 'node:fs'
import ts from 'typescript'
import { parse } from 'vue/compiler-sfc'

/** The driver reads what is handed to one of these. */
const SHOWS =
  /^(addTexts|text|translate|getLanguageStr|told|openRecordPage|openForm|(show|confirm|modalShow)Message|showToast|showDoserMessage|raisePrompt|modalShowTry|modalDisplay|phone\.dialogs\.\w+)$/
/** Of what is handed over by name, this is no text. */
const WORDLESS = /^(inputFld|name|entries|url|form|time|save|signer|page|discarded|value|preset)$/
const TEXT_ATTRIBUTE = /^(label|title|heading|note|placeholder|aria-label|alt)$/
/** "home.menu" and "link.…" name a text, "MY_VIN_LIST" a setting. */
const NAME = /^[a-z]\w*(\.[\w. …]*)?$|^[A-Z]+_[A-Z_]+$/
const isSentence = (text: string) => /[A-Za-z]{3}/.test(text) && !NAME.test(text)

/** Where a value is filled in, it has a "…". */
export type Sentence = { text: string; file: string }

export function sentencesIn(folder: string): Sentence[] {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  return files
    .filter((file) => /\.(ts|vue)$/.test(file) && !/\.(test|browser)\.ts$|testing\//.test(file))
    .flatMap((file) => {
      const source = readFileSync(`${folder}/${file}`, 'utf8')
      const shown = shownBy(file.endsWith('.vue') ? codeOfPage(source) : source)
      return shown.filter(isSentence).map((text) => ({ text, file }))
    })
}

type Piece = { type: number; content?: unknown; props?: Attribute[]; children?: Piece[] }
type Attribute = { name: string; value?: { content: string }; exp?: { content: string } }
/** Words in the template itself: no table is asked for them. */
const NEVER = 'Stands in the template: '
const [WORDS, EXPRESSION] = [2, 5]

/** The page's script, and after it what its template shows. */
function codeOfPage(source: string): string {
  const { template, scriptSetup } = parse(source).descriptor
  const shown: string[] = []
  const read = ({ type, content, props = [], children = [] }: Piece): void => {
    if (type === WORDS && /[A-Za-z]{3}/.test(String(content)))
      shown.push(`text(${JSON.stringify(`${NEVER}${String(content).trim()}`)})`)
    if (type === EXPRESSION) shown.push((content as { content: string }).content)
    for (const { name, value, exp } of props) {
      if (exp) shown.push(exp.content)
      if (value && /[A-Za-z]{3}/.test(value.content) && TEXT_ATTRIBUTE.test(name))
        shown.push(`text(${JSON.stringify(`${NEVER}${value.content}`)})`)
    }
    for (const child of children) read(child)
  }
  if (template?.ast) read(template.ast as unknown as Piece)
  return [scriptSetup?.content, ...shown.map((expression) => `;(${expression})`)].join('\n')
}

/** Follows what is shown back to the literals of the same file: through constants, tables and parameters. */
function shownBy(code: string): string[] {
  const calls: ts.CallExpression[] = []
  const lines: ts.Node[] = []
  /** One name may stand for something else in another function: each of them counts. */
  const values = new Map<string, ts.Node[]>()
  const declare = (name: string, value: ts.Node) => values.set(name, [...(values.get(name) ?? []), value])
  const list = (node: ts.Node): void => {
    if (ts.isCallExpression(node)) calls.push(node)
    if (isLine(node)) lines.push(node.body!)
    if (isEntry(node)) lines.push(node.initializer)
    if (isWhole(node)) lines.push(node)
    if (ts.isFunctionDeclaration(node) && node.name && node.body) declare(node.name.text, node.body)
    if (ts.isVariableDeclaration(node) && node.initializer)
      for (const name of namesIn(node.name)) declare(name, node.initializer)
    ts.forEachChild(node, list)
  }
  list(ts.createSourceFile('', code, ts.ScriptTarget.Latest, true))

  const found = new Set<string>()
  const seen = new Set<ts.Node>()
  const follow = (node?: ts.Node): void => {
    if (!node || seen.has(node)) return
    seen.add(node)
    if (ts.isStringLiteralLike(node) || ts.isTemplateExpression(node)) found.add(wordingOf(node))
    else if (ts.isIdentifier(node)) {
      const parameter = parameterOf(node)
      if (!parameter) values.get(node.text)?.forEach(follow)
      else
        for (const call of calls)
          if (call.expression.getText() === parameter.of) follow(call.arguments[parameter.place])
    } else if (ts.isConditionalExpression(node)) [node.whenTrue, node.whenFalse].forEach(follow)
    else if (ts.isPropertyAssignment(node)) WORDLESS.test(node.name.getText()) || follow(node.initializer)
    else if (ts.isPropertyAccessExpression(node) || ts.isElementAccessExpression(node))
      follow(node.expression)
    else if (ts.isCallExpression(node)) isShowing(node) || follow(node.expression)
    else if (ts.isMethodDeclaration(node) || ts.isParameter(node)) return
    else if (!(ts.isBinaryExpression(node) && /^[=!<>]/.test(node.operatorToken.getText())))
      ts.forEachChild(node, follow)
  }
  lines.forEach(follow)
  for (const call of calls) if (isShowing(call)) call.arguments.forEach(follow)
  return [...found]
}

const isShowing = (call: ts.CallExpression) => SHOWS.test(call.expression.getText())

/** What a `Line` of a list tells is told by a function of this name. */
const isLine = (node: ts.Node): node is ts.MethodDeclaration | ts.ArrowFunction => {
  const named = ts.isArrowFunction(node) ? node.parent : node
  const isMember = ts.isPropertyAssignment(named) || ts.isMethodDeclaration(named)
  return isMember && named.name.getText() === 'text'
}

/** A table names in words what a page lists. */
const isEntry = (node: ts.Node): node is ts.PropertyAssignment =>
  ts.isPropertyAssignment(node) &&
  /^(name|title|heading)$/.test(node.name.getText()) &&
  ts.isStringLiteral(node.initializer) &&
  /^[A-Z].* /.test(node.initializer.text)

/** A whole sentence is shown by somebody, also where another file hands it on; but for what is noted or logged. */
const isWhole = (node: ts.Node): boolean =>
  (ts.isStringLiteral(node) || ts.isTemplateExpression(node)) &&
  /^[A-Z]([a-z']+)? (?![A-Z]{2}).* .*[.?!]$/.test(wordingOf(node)) &&
  !isNote(node.parent)

/** Where a value is filled in, it has a "…". */
const wordingOf = (node: ts.StringLiteralLike | ts.TemplateExpression): string =>
  ts.isTemplateExpression(node)
    ? [node.head, ...node.templateSpans.map(({ literal }) => literal)].map(({ text }) => text).join('…')
    : node.text

const isNote = (node: ts.Node): boolean =>
  ts.isCallExpression(node)
    ? /^(addToLog|deviceLog|saveEldEdits|eldEdit)$/.test(node.expression.getText())
    : ts.isConditionalExpression(node) && isNote(node.parent)

const namesIn = (name: ts.BindingName): string[] =>
  ts.isIdentifier(name)
    ? [name.text]
    : name.elements.flatMap((one) => (ts.isBindingElement(one) ? namesIn(one.name) : []))

/** The function whose parameter it is, and its place there. */
function parameterOf(name: ts.Identifier): { of?: string; place: number } | undefined {
  for (let node: ts.Node = name; node; node = node.parent) {
    if (!ts.isFunctionLike(node)) continue
    const place = node.parameters.findIndex((parameter) => parameter.name.getText() === name.text)
    const owner = (ts.isFunctionDeclaration(node) ? node : node.parent) as { name?: ts.Node }
    if (place >= 0) return { of: owner.name?.getText(), place }
  }
  return undefined
}
