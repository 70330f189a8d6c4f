// Finds the sentences that the app can show by reading its code, so also those that no test ever brings to the screen.
import { readdirSync, readFileSync } from 'node:fs'
import ts from 'typescript'
import { parse } from 'vue/compiler-sfc'

/** Functions whose arguments are shown to the driver. */
const SHOWS =
  /^(addTexts|text|translate|getLanguageStr|told|openRecordPage|openForm|(show|confirm|modalShow)Message|showToast|showDoserMessage|raisePrompt|modalShowTry|modalDisplay|phone\.dialogs\.\w+)$/
/** Properties of those arguments that hold no text. */
const WORDLESS = /^(inputFld|name|entries|url|form|time|save|signer|page|discarded|value|preset)$/
const TEXT_ATTRIBUTE = /^(label|title|heading|note|placeholder|aria-label|alt)$/
/** "home.menu" and "link.…" are names of texts, "MY_VIN_LIST" of a setting, "AES-GCM" of a cipher: no sentences. */
const NAME = /^[a-z][\w-]*(\.[\w. …]*)?$|^[A-Z]+[_-][A-Z_]+$/
const isSentence = (text: string) => /[A-Za-z]{3}/.test(text) && !NAME.test(text)

/** `text` has a "…" for each value that is filled in. */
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
/** Marks words that stand in a template without `text()`: they would never be translated. */
const NEVER = 'Stands in the template: '
const [WORDS, EXPRESSION] = [2, 5]

/** A page as one script: its own, followed by the expressions and words of its template. */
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

/** From each shown argument back to the literals behind it, through the constants, tables and parameters of this file. */
function shownBy(code: string): string[] {
  const calls: ts.CallExpression[] = []
  const lines: ts.Node[] = []
  /** By variable name. Two functions may use one name for different values: all of them count. */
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

/** The function `text` of a `LineOf`, which answers with the words of a line on a page. */
const isLine = (node: ts.Node): node is ts.MethodDeclaration | ts.ArrowFunction => {
  const named = ts.isArrowFunction(node) ? node.parent : node
  const isMember = ts.isPropertyAssignment(named) || ts.isMethodDeclaration(named)
  return isMember && named.name.getText() === 'text'
}

/** An entry of a table that a page lists, as `{ name: 'Last Dash Odometer', … }`. */
const isEntry = (node: ts.Node): node is ts.PropertyAssignment =>
  ts.isPropertyAssignment(node) &&
  /^(name|title|heading|label|note|words)$/.test(node.name.getText()) &&
  (ts.isStringLiteral(node.initializer)
    ? /[A-Z\d].*[a-z]/.test(node.initializer.text)
    : ts.isConditionalExpression(node.initializer) || /^[A-Z_]+$/.test(node.initializer.getText()))

/** A whole sentence counts as shown even if only another file shows it. Audit notes and log lines don't. */
const isWhole = (node: ts.Node): boolean =>
  (ts.isStringLiteral(node) || ts.isTemplateExpression(node)) &&
  /^[A-Z]([a-z']+)? (?![A-Z]{2}).* .*[.?!]$/.test(wordingOf(node)) &&
  !isNote(node.parent)

/** With a "…" for each value that is filled in. */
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

/** The function that has `name` as a parameter, and at which place. */
function parameterOf(name: ts.Identifier): { of?: string; place: number } | undefined {
  for (let node: ts.Node = name; node; node = node.parent) {
    if (!ts.isFunctionLike(node)) continue
    const place = node.parameters.findIndex((parameter) => parameter.name.getText() === name.text)
    const owner = (ts.isFunctionDeclaration(node) ? node : node.parent) as { name?: ts.Node }
    if (place >= 0) return { of: owner.name?.getText(), place }
  }
  return undefined
}
