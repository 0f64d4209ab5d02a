/*
 * Checks raw values against the known templates; whatever is not one of them never gets through as
 * a template.
 */
import { LoaderTemplate, MediaTemplate } from '../../shell/elements/ui-elements';

/** Which controls play an animation. Null leaves that to others. */
export function mediaTemplateOf(
  enabled: unknown,
  scrubber: unknown,
  template: unknown,
): MediaTemplate | null {
  // Comes first, so a valid template outweighs both other arguments: "full" holds even with the
  // scrubber false.
  if (Object.values(MediaTemplate).includes(template as MediaTemplate)) {
    return template as MediaTemplate;
  }
  if (enabled === false) return MediaTemplate.None;
  if (scrubber == null) return null;
  return scrubber ? MediaTemplate.Full : MediaTemplate.Small;
}

export function loaderTemplateOf(value: unknown): LoaderTemplate | null {
  const isTemplate = Object.values(LoaderTemplate).includes(value as LoaderTemplate);
  return isTemplate ? (value as LoaderTemplate) : null;
}
