/*
 * Builds the lint rules that keep the folders of the program apart, by refusing imports whose path
 * leads into a forbidden one. Paths are matched as they are written, not resolved, so the patterns
 * count the steps up. Where several entries set the same rule for a file, the last one's options
 * replace the others whole, which makes the order of the exported list matter.
 */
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

/**
 * With 'api|sdk' this catches '../api' and '../../sdk/ui/x', but not '../apiary': after the name
 * must come a slash or the end.
 */
const room = (names) => `^(\\.\\./)+(${names})(/|$)`;

/** The rooms of the app, from the ground up. */
const FLOORS = [
  'shell',
  'engine-bridge',
  'story',
  'ui',
  'quiz',
  'tools',
  'tour',
  'view',
  'engine-host',
  'api',
  'app',
];
/** They serve pages of their own. */
const PAGES = ['account', 'library'];
/** What everybody may ask: who signs in, which bookmark is open, and which chapter is selected and plays. */
const SHARED = [
  'account/(records|product|auth)/',
  'library/(bookmarks|images)/',
  'library/dormant-states$',
  'story/chapters/story-chapters.selectors$',
  'story/animation/',
].join('|');

/** `depth` is how many steps lead out of the room. */
function holdFloor(files, depth, floor) {
  // For story this gives ui up to app and then the pages; for app, at the top, the pages alone.
  const above = [...FLOORS.slice(floor + 1), ...PAGES].join('|');
  // From a file right in a room, depth 1, '../ui/x' is another room and '../../engine/x' has left
  // sdk, hence depth + 1. The first pattern refuses types as well. In the second, the lookahead
  // lets SHARED through: from shell, '../story/animation/x' passes and '../story/x' doesn't. The
  // rule doesn't look at import() calls, so late loading passes.
  const patterns = [
    {
      regex: `^(\\.\\./){${depth + 1},}(render|engine|viewerFrame|highlighter|backend)(/|$)`,
      message: 'The app reaches the engine through the page global Orvex.',
    },
    {
      regex: `^(\\.\\./){${depth},}(?!${SHARED})(${above})/`,
      message: 'Each room calls only those below it, but for types and what is loaded late.',
      allowTypeImports: true,
    },
  ];
  return {
    files: [files],
    ignores: ['**/*.spec.ts', '**/*-for-tests.ts'],
    rules: { '@typescript-eslint/no-restricted-imports': ['error', { patterns }] },
  };
}

/**
 * The entry for engine/core must follow the wall around engine, which it replaces for the files
 * right in that folder: there '../' leads nowhere but to '../../render/plexora', except for types.
 */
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
  wall('api', [room('sdk|viewerFrame|highlighter|backend')], 'The embedding API is below the app.'),
  ...FLOORS.flatMap((name, floor) => [
    holdFloor(`sdk/${name}/*.ts`, 1, floor),
    holdFloor(`sdk/${name}/*/**/*.ts`, 2, floor),
  ]),
  { files: ['sdk/test-setup.ts'], rules: { '@typescript-eslint/no-restricted-imports': 'off' } },
  wall(
    'viewerFrame',
    [room('render|engine|sdk|highlighter|backend')],
    'The frame page reaches the viewer through the embedding API.',
  ),
  wall(
    'highlighter',
    [room('render|engine|api|sdk|viewerFrame|backend')],
    'The highlighter stands alone.',
  ),
];
