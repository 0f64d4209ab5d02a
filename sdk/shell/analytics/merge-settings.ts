/** Settings as the back end lists them: records of one member each. */
export type SettingsList = Record<string, { value?: unknown }>[];

/** One record of all settings; later ones win. `dropEmpty` leaves out those without a value. */
export function mergeSettingsList(
  list: SettingsList | null | undefined,
  dropEmpty = false,
): Record<string, { value?: unknown }> {
  const hasValue = (record: SettingsList[number]) =>
    Object.values(record).some((setting) => (setting?.value ?? '') !== '');
  const records = list ?? [];
  return Object.assign({}, ...(dropEmpty ? records.filter(hasValue) : records));
}
