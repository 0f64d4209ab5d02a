import { body } from '../body/body';
import { createMesh } from './create';

// Takes places in the list of structures, and answers with their meshes.
process.on('message', (index: number) => process.send!([index, createMesh(body[index])]));
