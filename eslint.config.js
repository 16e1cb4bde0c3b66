/*
 * Sets up linting for scripts and Vue templates. Later entries override earlier ones, so the
 * project's rules follow the recommended sets, the exception for scripts/ follows the general
 * no-console, and prettier comes last to switch off rules that clash with formatting.
 */
import vue from 'eslint-plugin-vue'
import prettier from '@vue/eslint-config-prettier/skip-formatting'
import ts from 'typescript-eslint'

/** In scripts and in templates alike */
const hardToRead = [
  { selector: 'ConditionalExpression > ConditionalExpression', message: 'Do not nest ternary expressions.' },
  { selector: 'SequenceExpression', message: 'Write statements instead of a comma expression.' },
  { selector: 'SpreadElement > ObjectExpression', message: 'Write the fields into the object itself.' },
]

/**
 * The same selectors go to two rules because the core one checks script code and the vue one
 * template expressions. The rule on floating promises needs type information, hence
 * projectService.
 */
export default ts.config(
  { ignores: ['dist', 'public', 'src/components.d.ts'] },
  ...ts.configs.recommended,
  ...vue.configs['flat/recommended'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
  {
    rules: {
      'no-console': 'error',
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/one-component-per-file': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      'no-restricted-syntax': ['error', ...hardToRead],
      'vue/no-restricted-syntax': ['error', ...hardToRead],
    },
  },
  {
    files: ['**/*.{ts,vue}'],
    languageOptions: { parserOptions: { projectService: true, extraFileExtensions: ['.vue'] } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  { files: ['scripts/**'], rules: { 'no-console': 'off' } },
  prettier,
)
