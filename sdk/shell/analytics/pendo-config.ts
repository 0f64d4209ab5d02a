/*
 * Builds the analytics settings of a deployment: whether it is measured, under which key, which
 * content counts and what goes before its ids. The argument only chooses between the two content
 * lists; switch and key come from the environment.
 */
import { Application, Deploy } from '../environment/enums';
import { environment } from '../environment/environment';
import { PendoConfig } from './pendo.module';

/**
 * Line breaks part the ids as spaces do. Without the trim before the split, an empty id would head
 * the list.
 */
const PUBLISHED_STORIES = `
  48Ab 3FZO 3FN2 3Hb8 3FQJ 3FQU 38fD 3wgE 3gLk 3vSx 3XdS 3SOp 3Um8 3hOe 3QWH 4C1Q 3WvE 3epq 3Dyq
  3O47 3DJ4 3fKF 3gLf 3PVx 3caY 3cTn 3tVK 3Yau 3QSx 3ZY5 3Z6w 3IF5 3fKs 45y8 3fLN 3QpZ 3J6C 3adO
  3Z6v 3hjc 3a50 4EBE 44FH 3WlU 3atu 4E2N 4Bma 43bE 3xxi 3CT7 4D5X 3UVi 3T7X 3QT8 3NG8 3gyj 3UWt
  3UWc
`;

const TEST_MODULES = [
  'production/maleAdult/coronavirus_protein_structure',
  'production/maleAdult/eyeAnatomyTour',
  'production/maleAdult/acute_lymphoblastic_leukemia',
  'production/maleAdult/abdominal_aortic_aneurysm',
];

/** What product analytics measures of a deployment. Without a key there is none. */
export function createPendoConfig(deploy = environment.deploy): PendoConfig {
  const isPublic = deploy === Deploy.Production;
  return {
    enabled: environment.pendoId !== '',
    pendoId: environment.pendoId,
    whitelist: {
      [Application.Viewer]: isPublic ? PUBLISHED_STORIES.trim().split(/\s+/) : TEST_MODULES,
    },
    idPrefixes: {
      [Deploy.Local]: 'local-',
      [Deploy.QA]: 'qa-',
      [Deploy.Staging]: 'staging-',
      [Deploy.Production]: '',
    },
  };
}
