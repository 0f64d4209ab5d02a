import { UIParamConfig } from './ui-param-config';

/** What `a` leaves open is for `b` to say. With `force`, whatever `b` says holds. */
export function mergeUIParamConfigs(
  a: UIParamConfig,
  b: UIParamConfig | null | undefined,
  force = false,
): UIParamConfig {
  if (b == null) return a;
  const keys = [...new Set([...Object.keys(a), ...Object.keys(b)])];
  const pick = (key: string) => (a[key] == null || (force && b[key] != null) ? b[key] : a[key]);
  return Object.fromEntries(keys.map((key) => [key, pick(key)]));
}
