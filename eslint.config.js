import tseslint from 'typescript-eslint';

const typescript = tseslint.configs.recommended.map((config) => ({
  ...config,
  files: ['**/*.ts'],
}));

/** Rooms are walled off: each entry names what the files of a room may not import. */
function wall(room, forbidden, message) {
  return {
    files: [`${room}/**/*.ts`],
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        { patterns: forbidden.map((regex) => ({ regex, message, allowTypeImports: false })) },
      ],
    },
  };
}

const room = (names) => `^(\\.\\./)+(${names})(/|$)`;

export default [
  { ignores: ['dist/', 'node_modules/', '.cache/', '.angular/'] },
  ...typescript,
  {
    files: ['**/*.ts'],
    rules: {
      '@typescript-eslint/no-explicit-any': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { varsIgnorePattern: '^_' }],
      '@typescript-eslint/no-empty-function': 'off',
      '@typescript-eslint/no-non-null-assertion': 'off',
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      'prefer-const': 'error',
    },
  },
  wall(
    'render',
    [room('engine|api|sdk|viewerFrame|highlighter|backend')],
    'The render library knows nothing above it.',
  ),
  wall(
    'engine',
    [
      room('api|sdk|viewerFrame|highlighter|backend'),
      '(^|/)render/(?!plexora$|types$|core/flags$)',
    ],
    'The engine calls the render library through render/plexora, and reaches the app by events and procedures.',
  ),
  {
    files: ['engine/core/*.ts'],
    ignores: ['**/*.spec.ts'],
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              regex: '^\\.\\./(?!\\.\\./render/plexora$)',
              message: 'The ground of the engine calls none of its other rooms.',
              allowTypeImports: true,
            },
          ],
        },
      ],
    },
  },
  wall('api', [room('sdk|highlighter|backend')], 'The embedding API is below the app.'),
  wall(
    'sdk',
    [room('render|engine|backend|highlighter')],
    'The app reaches the engine through the page global Orvex.',
  ),
  // The bridge has an engine folder of its own.
  wall(
    'sdk/engine-bridge/*',
    [room('render|backend|highlighter'), '^(\\.\\./){3,}engine(/|$)'],
    'The app reaches the engine through the page global Orvex.',
  ),
  { files: ['sdk/test-setup.ts'], rules: { '@typescript-eslint/no-restricted-imports': 'off' } },
  wall(
    'highlighter',
    [room('render|engine|api|sdk|viewerFrame|backend')],
    'The highlighter stands alone.',
  ),
];
