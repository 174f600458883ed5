import angular from 'angular-eslint';
import tseslint from 'typescript-eslint';

/** Of values, also when they are fetched later; types may be taken from any room. */
const importFrom = path => `:matches(ImportDeclaration[importKind="value"], ImportExpression)[source.value=${path}]`;

export default tseslint.config(
  { ignores: ['dist/', '.angular/', 'android/', 'ios/'] },
  {
    files: ['**/*.ts'],
    extends: [...tseslint.configs.recommended, ...angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/component-selector': ['error', { type: 'element', style: 'kebab-case' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      'no-console': 'error',
      // one import of the whole package puts every component into the first download
      'no-restricted-imports': ['error', { paths: ['@ionic/angular', '@ionic/angular/lazy'] }],
    },
  },
  {
    files: ['sandbox/**', 'bench/**', 'scripts/**', 'e2e/**', 'src/app/services/logger.ts'],
    rules: { 'no-console': 'off' },
  },
  {
    files: ['src/app/**/*.ts'],
    ignores: ['src/app/shell/**', '**/*.spec.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        { selector: importFrom(/\/shell\//), message: 'The shell puts the rooms together; no room imports it.' },
      ],
    },
  },
  {
    files: ['store', 'services', 'ui'].map(room => `src/app/${room}/**/*.ts`),
    ignores: ['**/*.spec.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: importFrom(/^\.\.\/(?!services\/|store\/)/),
          message: 'The store, the platform and the kit know no domain: move this into the room that it belongs to.',
        },
      ],
    },
  },
  // the kit's pieces, lists, answer editors and views go by names that pages know them by, such as form-input and onEvent
  {
    files: ['ui', 'equipment', 'forms', 'library', 'people', 'work', 'workflow'].map(room => `src/app/${room}/**/*.ts`),
    rules: { '@angular-eslint/component-selector': 'off', '@angular-eslint/no-output-on-prefix': 'off' },
  },
  { files: ['**/*.html'], extends: [...angular.configs.templateRecommended, ...angular.configs.templateAccessibility] },
);
