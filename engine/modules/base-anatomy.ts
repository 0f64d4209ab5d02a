/**
 * Recognises the names that content uses for the two complete bodies, and turns them into the
 * standard ids. Recognition looks only at how a name begins, while module and state ids are
 * converted only on an exact match and otherwise returned unchanged.
 */
export const MALE_STATE_ID = 'maleAdult_standard';
export const FEMALE_STATE_ID = 'femaleAdult_standard';

const BASE_NAME = /^(femaleAdult|maleAdult|(?:female|male)_complete_anatomy_\d+\.json)/;
const STANDARD_STATES = new Map([
  ['maleAdult', MALE_STATE_ID],
  ['femaleAdult', FEMALE_STATE_ID],
]);
const STANDARD_MODULES = new Map([
  ['production/maleAdult/maleAdult.json', 'production/maleAdult/maleAdult_standard.json'],
  ['production/femaleAdult/femaleAdult.json', 'production/femaleAdult/femaleAdult_standard.json'],
]);

/** Content names the two complete bodies in several ways. The scene knows one. */
export const baseAnatomy = {
  /** The name with which the text begins. */
  isBase(text: string): string | null {
    return BASE_NAME.exec(text)?.[1] ?? null;
  },

  isBaseModule(moduleId: string): string | false {
    // Only the last part of the path is tested, but the whole id is returned.
    return baseAnatomy.isBase(moduleId.split('/').at(-1)!) ? moduleId : false;
  },

  requiresBase(names: string[]): string | false {
    return names.map(baseAnatomy.isBase).find(Boolean) ?? false;
  },

  convertBaseAnatomyModuleId(moduleId: string): string {
    return STANDARD_MODULES.get(moduleId) ?? moduleId;
  },
  convertBaseAnatomyStateId(stateId: string): string {
    return STANDARD_STATES.get(stateId) ?? stateId;
  },
  convertBaseAnatomyObjectId(objectId: string): string {
    if (!baseAnatomy.isBase(objectId)) return objectId;
    // Keeps two parts at most: 'maleAdult-Heart-02' becomes 'maleAdult_standard-Heart_ID'. An id
    // that is already in the standard form comes out unchanged.
    const [state, ...name] = objectId.split('-').slice(0, 2);
    const id = [baseAnatomy.convertBaseAnatomyStateId(state), ...name].join('-');
    return id.endsWith('_ID') ? id : `${id}_ID`;
  },
};
