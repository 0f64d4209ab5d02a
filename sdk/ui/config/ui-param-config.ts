/** Which elements of the viewer are wanted, by whoever may say so. What is left out is for others to decide. */
export type UIParamConfig = Record<string, boolean | string | number | null | undefined>;
