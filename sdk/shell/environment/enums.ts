export enum Application {
  /** The internal content editor. */
  Mezzan = 'mezzan',
  Studio = 'studio',
  Viewer = 'viewer',
  All = '',
}

/** The kind of a story. */
export enum ExportType {
  Bookmark = 'bookmark',
  Module = 'module',
  Internal = 'internal',
}

export enum Deploy {
  Local = 'Local',
  QA = 'QA',
  Staging = 'Staging',
  Production = 'Production',
}

export enum Platform {
  Web = 'web',
  SDK = 'sdk',
}
