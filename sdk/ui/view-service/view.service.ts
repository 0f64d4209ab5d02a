import { LiveAnnouncer } from '@angular/cdk/a11y';
import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import * as EngineCameraActions from '../../engine-bridge/camera/engine-camera.actions';
import * as EngineNodesActions from '../../engine-bridge/nodes/engine-nodes.actions';
import {
  getSelectedChapter,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import * as LabelsActions from '../../story/labels/labels.actions';
import * as UndoActions from '../../tools/undo/undo.actions';

/** What the viewer's screens can have done. */
@Injectable({ providedIn: 'root' })
export class ViewService {
  private readonly store = inject(Store);
  private readonly liveAnnouncer = inject(LiveAnnouncer);

  undo(): void {
    this.dispatchAndAnnounce(new UndoActions.Undo(this.chapterId), 'undo complete');
  }
  redo(): void {
    this.dispatchAndAnnounce(new UndoActions.Redo(this.chapterId), 'redo complete');
  }

  /** Shows the chapter as it began. */
  resetChapter(): void {
    this.resetCamera();
    this.dispatchAndAnnounce(new UndoActions.UndoAll(this.chapterId), 'reset complete');
    this.store.dispatch([
      new EngineNodesActions.UpdateNodesChecked(false),
      new LabelsActions.RemoveContextLabel(),
    ]);
  }

  resetCamera(): void {
    const chapter = this.store.selectSnapshot(getSelectedChapter);
    if (!chapter) return;
    this.store.dispatch(new EngineCameraActions.SetCamera(chapter.camera.location));
  }

  private get chapterId(): string | null {
    return this.store.selectSnapshot(getSelectedChapterId);
  }

  private dispatchAndAnnounce(action: object, text: string): void {
    this.store.dispatch(action).subscribe(() => this.liveAnnouncer.announce(text));
  }
}
