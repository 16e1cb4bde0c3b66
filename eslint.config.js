import vue from 'eslint-plugin-vue'
import prettier from '@vue/eslint-config-prettier/skip-formatting'
import ts from 'typescript-eslint'
import imports from './scripts/lint-imports.js'

export default ts.config(
  { ignores: ['dist', 'public', 'src/components.d.ts'] },
  ...ts.configs.recommended,
  ...vue.configs['flat/recommended'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
  {
    rules: {
      'no-undef': 'off',
      'no-console': 'error',
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/one-component-per-file': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
    },
  },
  {
    files: ['{src,sandbox}/**/*.{ts,vue}'],
    plugins: { imports },
    rules: { 'imports/downwards': 'error', 'imports/no-circle': 'error', 'imports/by-api': 'error' },
  },
  { files: ['scripts/**', 'sandbox/serve.ts', 'journeys/**'], rules: { 'no-console': 'off' } },
  prettier,
)
