import { SiteHeaderType } from './layout.model';

const HEADER_HEIGHT = 56; // px

/** A hundredth of the height that the site's header leaves, in pixels: what "--vh" holds. */
export function viewportHeightUnit(
  siteHeader: SiteHeaderType,
  withHeader = true,
  windowHeight = window.innerHeight,
): number {
  const hasHeader = withHeader && siteHeader !== SiteHeaderType.Hide;
  return (windowHeight - (hasHeader ? HEADER_HEIGHT : 0)) / 100;
}
