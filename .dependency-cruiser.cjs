// The house from the ground up: a folder imports only from folders listed before it.
const FLOORS = [
  ['platform'],
  ['core'],
  ['i18n'],
  ['records'],
  ['config'],
  ['server'],
  ['data/gazetteer'],
  ['places'],
  ['elog'],
  ['hos'],
  ['location'],
  ['engine'],
  ['link_wifi_ble'],
  ['link_serial'],
  ['recording'],
  ['papers'],
  ['jobs'],
  ['manifest'],
  ['inspection'],
  ['upload'],
  ['backup'],
  ['eldfile'],
  ['roadside'],
  ['comms'],
  ['editor'],
  ['login'],
  ['home'],
  ['start'],
]

/**
 * The folders of all later floors as one flat list: `above(26)` is ['start'], and `above(27)`, for
 * the last floor, is empty.
 */
const above = (index) => FLOORS.slice(index + 1).flat()

// Each folder gets a rule of its own against the floors above it: for `home` the forbidden target
// is `^src/(start)/`. The last floor has nothing above it and gets no rule. The place in FLOORS
// thus decides what a folder may import, and a folder that isn't listed there is held by none of
// these floor rules. Test files are exempt from them, but not from the rule against circles.
module.exports = {
  forbidden: [
    ...FLOORS.flatMap((folders, index) =>
      above(index).length === 0
        ? []
        : folders.map((folder) => ({
            name: `${folder} stands below`,
            severity: 'error',
            from: { path: `^src/${folder}/`, pathNot: '\\.test\\.ts$' },
            to: { path: `^src/(${above(index).join('|')})/` },
          })),
    ),
    {
      name: 'the app does not know the simulated world',
      severity: 'error',
      from: { path: '^src/', pathNot: ['\\.test\\.ts$', '^src/start/main\\.ts$'] },
      to: { path: '^sim/' },
    },
    {
      name: 'the app does not know what is there for tests',
      severity: 'error',
      from: { path: '^src/', pathNot: ['\\.(test|browser)\\.ts$', '/testing/'] },
      to: { path: '^src/.*/testing/' },
    },
    {
      name: 'no circles',
      severity: 'error',
      from: {},
      to: { circular: true },
    },
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: 'tsconfig.json' },
    enhancedResolveOptions: { extensions: ['.ts', '.vue', '.js', '.mjs', '.json'] },
  },
}
