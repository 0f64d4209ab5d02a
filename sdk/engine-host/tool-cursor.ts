/*
 * Shows which engine tool is active by means of a CSS class on the host element. A table assigns a
 * class to each tool, and a store listener applies it whenever the active tool changes.
 */
import { EngineTool } from '../engine-bridge/engine/engine.model';
import * as EngineSelectors from '../engine-bridge/engine/engine.selectors';
import { createListener } from '../shell/store/create-listener';
import type { EngineComponent } from './engine.component';

enum EngineCursorClass {
  Default = '',
  Hide = 'engine--cursor-hide',
  Label = 'engine--cursor-label',
  Paint = 'engine--cursor-paint',
  Eyedropper = 'engine--cursor-eyedropper',
  Crosshair = 'engine--cursor-crosshair',
}

/**
 * Typed as a full Record, so a new EngineTool without an entry here fails to compile.
 */
const CURSORS: Record<EngineTool, EngineCursorClass> = {
  [EngineTool.Select]: EngineCursorClass.Default,
  [EngineTool.Hide]: EngineCursorClass.Hide,
  [EngineTool.Paint]: EngineCursorClass.Paint,
  [EngineTool.Eyedropper]: EngineCursorClass.Eyedropper,
  [EngineTool.Label]: EngineCursorClass.Label,
  [EngineTool.Isolate]: EngineCursorClass.Default,
  [EngineTool.Fade]: EngineCursorClass.Default,
  [EngineTool.Position]: EngineCursorClass.Default,
  [EngineTool.Quiz]: EngineCursorClass.Crosshair,
};

/** The pointer over the model tells which tool is active. */
export function bindToolEvents(host: EngineComponent): void {
  const { classList } = host.element().nativeElement;
  // Empty names are filtered out because classList.toggle throws on an empty token.
  const classes = Object.values(EngineCursorClass).filter(Boolean);
  createListener().select(EngineSelectors.getActiveTool, (tool) => {
    // The second argument forces each class on or off, so the previous tool's class goes in the
    // same pass that adds the new one.
    for (const name of classes) classList.toggle(name, name === CURSORS[tool]);
  });
}
