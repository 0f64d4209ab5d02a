/*
 * Hands out chunks by id, so that objects with equal state get the same instance, and counts their
 * users. Each getChunk needs one matching putChunk; the last one frees the chunk. The table of
 * chunk classes is shared by all factories and must be filled by load before chunks are requested.
 */
import type { Chunk, ProgramRecord } from './chunks/chunk';
import { DrawChunk } from './chunks/draw-chunk';
import { GeometryChunk } from './chunks/geometry-chunk';
import { MaterialChunk } from './chunks/material-chunk';
import { ObjectChunk } from './chunks/object-chunk';
import { ProgramChunk } from './chunks/program-chunk';
import { RegionMapChunk } from './chunks/region-map-chunk';

type ChunkClass = new (
  id: string,
  numericId: number,
  program: ProgramRecord,
  cores: any,
) => Chunk<any, any>;

const chunkTypes = new Map<string, ChunkClass>();

/** Shares chunks by id. */
export class Plexora_ChunkFactory {
  readonly chunks = new Map<string, Chunk<any, any>>();
  private nextNumericId = 1;

  static load(): void {
    Plexora_ChunkFactory.addChunkType('program', ProgramChunk);
    Plexora_ChunkFactory.addChunkType('object', ObjectChunk);
    Plexora_ChunkFactory.addChunkType('material', MaterialChunk);
    Plexora_ChunkFactory.addChunkType('regionMap', RegionMapChunk);
    Plexora_ChunkFactory.addChunkType('geometry', GeometryChunk);
    Plexora_ChunkFactory.addChunkType('draw', DrawChunk);
  }

  static addChunkType(type: string, chunkClass: ChunkClass): void {
    chunkTypes.set(type, chunkClass);
  }

  /**
   * The id alone decides: for a known id the type, program and cores passed in are ignored.
   */
  getChunk(id: string, type: string, program: ProgramRecord, cores: unknown[]): Chunk<any, any> {
    const shared = this.chunks.get(id);
    if (shared) {
      shared.useCount++;
      return shared;
    }
    const ChunkType = chunkTypes.get(type);
    if (!ChunkType) throw new Error(`chunk type not supported: '${type}'`);
    const chunk = new ChunkType(id, this.nextNumericId++, program, cores);
    chunk.useCount = 1;
    chunk.build();
    // Stored only after build, so a chunk whose build throws is not handed out later.
    this.chunks.set(id, chunk);
    return chunk;
  }

  putChunk(chunk: Chunk<any, any>): void {
    // With two users the count goes from 2 to 1 and the chunk stays; the next call reaches 0 and
    // frees it. A count that is already 0 is left alone, so nothing is recycled twice.
    if (chunk.useCount === 0 || --chunk.useCount > 0) return;
    chunk.recycle?.();
    this.chunks.delete(chunk.id);
  }

  webglRestored(): void {
    for (const chunk of this.chunks.values()) chunk.build();
  }
}
