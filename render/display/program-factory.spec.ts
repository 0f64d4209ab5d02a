/*
 * Checks with mocked programs that the factory starts queued builds one at a time and never
 * finishes one itself.
 */
import { Plexora_Canvas } from '../core/canvas';
import { Program } from '../gl/program';
import { RenderStats } from '../types';
import { Plexora_ProgramFactory } from './program-factory';

it('waits for no driver that is still at a program', () => {
  const factory = new Plexora_ProgramFactory({} as RenderStats, {} as Plexora_Canvas);
  const [first, second] = [1, 2].map(() => {
    const program = { startBuilding: vi.fn(), isBuilding: vi.fn(), finishBuilding: vi.fn() };
    factory.buildLater(program as Partial<Program> as Program);
    return program;
  });
  first.isBuilding.mockReturnValue(true);
  // The first call starts the first program; the other two return early, as it is still building.
  for (let frame = 0; frame < 3; frame++) factory.buildNext();
  expect(second.startBuilding).not.toHaveBeenCalled();
  first.isBuilding.mockReturnValue(false);
  // The first call starts the second program, and the rest find the queue empty.
  for (let frame = 0; frame < 3; frame++) factory.buildNext();
  for (const program of [first, second]) {
    expect(program.startBuilding).toHaveBeenCalledOnce();
    expect(program.finishBuilding).not.toHaveBeenCalled();
  }
});
