/**
 * Gathers the text keys of stored values in three enums, so that no two places spell the same key
 * differently. A value is found only under the exact text it was saved with: changing one of these
 * texts leaves behind whatever browsers already hold under the old one.
 */
export enum StorageKey {
  WidgetOptions = 'widgetOptions',
  SnapshotOptions = 'snapshotOptions',
  Locale = 'locale',
  /**
   * Starts with a capital, unlike the others here, and keys are matched by case.
   */
  GroupRestriction = 'GroupRestriction',
  UserAppId = 'userAppId',
  RememberMeEmail = 'rememberMeEmail',
  LabelConversionSeen = 'labelConversionSeen',
  DefaultGroupEdit = 'defaultGroupEdit',
  DefaultCollectionId = 'defaultCollectionId',
  InternetExplorerWarning = 'internetExplorerWarning',
  GettingStartedTutorial = 'gettingStartedTutorial',
  AutoCapture = 'autoCapture',
  SystemMessage = 'systemMessage',
  ExploreRedesignMessage = 'exploreRedesignMessage',
  Iphone12Warning = 'iphone12Warning',
  RecentRecipes = 'recentRecipes',
  PaintPalettes = 'paintPalettes',
  RecentSearchConfig = 'recentSearchConfig',
  CameraDebug = 'cameraDebug',
}

export enum SessionStorageKey {
  UserMessagesSeen = 'userMessagesSeen',
  PreviewSize = 'previewSize',
}

export enum DatabaseKey {
  PreviewStory = 'previewStory',
  PreviewBookmark = 'previewBookmark',
}
