/*
 * Sets the lint rules for the repository and, for the web package, keeps raw browser and request
 * calls inside the few modules that own them. A table pairs each such call, written as a syntax
 * selector, with its owners and a hint for everybody else. From it the code derives one config
 * entry for the whole source folder and one for each owner, and these follow the general rules in
 * the exported list.
 */
import js from '@eslint/js'
import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import ts from 'typescript-eslint'

/**
 * Owners in the table are paths relative to this folder; the entries made from the table reach no
 * other package.
 */
const WEB = 'packages/web/src'

/** Raw means behind which a known fault waits: who may use each, and what everybody else takes instead. */
const RAW_MEANS = [
  {
    selector: 'Identifier[name=/^(localStorage|sessionStorage)$/]',
    owners: ['platform/localText.ts', 'platform/storage.ts', 'router/reloadOnce.ts'],
    message:
      "Use ownedStorage for what is a user's, platform/localText or platform/storage for what is the device's.",
  },
  {
    selector:
      "ImportSpecifier[imported.name='openDB'], MemberExpression[object.name='indexedDB'][property.name='open']",
    owners: ['offline/deviceDatabase.ts', 'offline/vault.ts', 'stores/account/deviceKey.ts'],
    message: 'Use openDeviceDb or sharedConnection.',
  },
  {
    selector: "MemberExpression[object.name=/^(window|globalThis|self)$/][property.name='open']",
    owners: ['platform/links.ts', 'platform/openBlob.ts'],
    message: 'Use openExternal or openBlob: they check what they open.',
  },
  {
    selector:
      "MemberExpression[property.name='origin']:matches([object.name='location'], [object.property.name='location'])",
    owners: ['api/serverAddress.ts', 'pwa/worker/'],
    message: "Use publicUrl: in the phone shell, the page's origin leads nowhere.",
  },
  {
    selector: "ImportSpecifier[imported.name='apiRequest']",
    owners: ['api/'],
    message: 'Name the call in a table in api/tables.',
  },
  {
    selector: "Literal[value='POST'], ImportSpecifier[imported.name='sendRequest']",
    owners: [
      ...['client', 'post', 'stream', 'token', 'uploadDocument'].map((name) => `api/${name}.ts`),
      ...['privacyApi', 'publicLinkApi', 'recordsApi'].map((name) => `api/tables/${name}.ts`), // files and visitors
      'pwa/worker/',
    ],
    message: 'Use post: it asks what happens when the answer gets lost and the user presses again.',
  },
  {
    selector: "ImportSpecifier[imported.name='currentSession']",
    owners: ['api/'],
    message:
      'Calls of a former session end by themselves. Use onSessionEnd, or watchSession for other waits.',
  },
]

/** Forbids the raw means that `place` doesn't own. */
function rawMeansRules(place) {
  // An owner covers what lies beneath it, as a prefix. 'api/client.ts' starts with 'api/' and with
  // its own name, so it may use apiRequest, currentSession and 'POST'; 'api/' itself still may not
  // use 'POST'. The empty place starts with no owner, so there everything is forbidden.
  const forbidden = RAW_MEANS.filter(({ owners }) => !owners.some((owner) => place.startsWith(owner)))
  // Options of a rule aren't merged between entries, so each place needs its full list of what
  // stays forbidden.
  const options = ['error', ...forbidden.map(({ selector, message }) => ({ selector, message }))]
  return {
    files: [`${WEB}/${place}${place.endsWith('.ts') ? '' : '**/*.{ts,vue}'}`],
    ignores: ['**/*.test.ts', '**/testing/**'],
    rules: { 'no-restricted-syntax': options, 'vue/no-restricted-syntax': options },
  }
}

// A later entry replaces an earlier one, so a folder has to come before its files.
const places = [...new Set(['', ...RAW_MEANS.flatMap(({ owners }) => owners)])].sort()

/**
 * Order counts: prettier comes after the presets to switch off their formatting rules, and our own
 * rules come after both. The nested arrays are flattened by ts.config. The last entry hands the
 * script blocks of Vue files to the TypeScript parser.
 */
export default ts.config(
  { ignores: ['**/node_modules/', '**/dist/', '**/.data/', 'test-results/', 'playwright-report/'] },
  js.configs.recommended,
  ts.configs.recommended,
  vue.configs['flat/recommended'],
  prettier,
  {
    languageOptions: { globals: { ...globals.node, ...globals.browser } },
    rules: {
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'no-undef': 'off', // the type check knows every name
      '@typescript-eslint/no-unused-vars': [
        'error',
        { argsIgnorePattern: '^_', varsIgnorePattern: '^_', caughtErrorsIgnorePattern: '^_' },
      ],
      'vue/no-v-html': 'error', // text from outside would run in our origin
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off', // defaults stand beside the types
    },
  },
  places.map(rawMeansRules),
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
)
