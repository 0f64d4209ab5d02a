/*
 * Describes the bookmark, the plain record that bookmarks.capture fills and bookmarks.restore
 * reads back, so that a scene can be stored and shown again. Every field is optional: a capture
 * can be limited to some parts, and old bookmarks lack others.
 */
import type { ClipRecord } from '../renderer/clip';
import type { Transform } from '../scene/node-record';
import type { ObjectProperties } from '../scene/scene-object';
import type { AnnotationRecord } from '../timeline/chapter-record';
import type { TimelineBookmark } from '../timeline/timeline';
import type { CameraRecord } from '../types';

export interface ObjectEntry extends ObjectProperties {
  enabled?: boolean;
  shown?: boolean;
  transform?: Transform;
}

/** The clipping planes of old bookmarks count from 1 and have a state. */
type ClipEntry = ClipRecord & { state?: string | number };

/** What a scene looked like. */
export interface BookmarkRecord {
  engineVersion?: string;
  modules?: { moduleLibs: string[]; activeModules: string[] };
  camera?: CameraRecord;
  clips?: Record<string, ClipEntry>;
  objects?: Record<string, ObjectEntry>;
  timeline?: TimelineBookmark;
  background?: { colors: number[] | null };
  plugins?: Record<string, unknown>;
  modes?: Partial<Record<Mode, boolean>>;
  /**
   * When set, title and description replace the names of the restored module and its chapter.
   */
  title?: string;
  description?: string;
  annotations?: AnnotationRecord[];
}

export type Mode = 'highlight' | 'isolate' | 'labels' | 'singlePick' | 'multiPick' | 'xray';
