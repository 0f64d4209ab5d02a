/** Events that several screens report. */
export enum AnalyticsEvent {
  DiscoveredChapterNav = 'Discovered Chapter Nav',
}
