/** Events that several screens report. */
export enum AnalyticsEvent {
  /**
   * The strings, not the member names, are what `track` passes on when given one of these.
   */
  DiscoveredChapterNav = 'Discovered Chapter Nav',
  FirstClick = 'First Click',
  QuizCompleted = 'Quiz - Completed',
  QuizEntered = 'Quiz - Entered',
  QuizFirstQuestionAnswered = 'Quiz - First Question Answered',
  ViewLoaded = 'View - Loaded',
}
