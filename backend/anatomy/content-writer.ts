import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { contentPaths, LOCAL_PACKAGE, localPaths, type AssetKind } from '../content-paths';
import { MODEL } from './catalog';

type Data = string | Uint8Array;

/** Writes the files of the content, for the server and for the local package. */
export class ContentWriter {
  /** The paths of all files, to check what records name. */
  readonly written = new Set<string>();

  constructor(private readonly folder: string) {}

  async write(path: string, data: Data): Promise<void> {
    const file = join(this.folder, path);
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, data);
    this.written.add(path);
  }

  /** What is read by the same path with and without a server. */
  async writeBoth(path: string, data: Data): Promise<void> {
    await this.write(path, data);
    await this.write(LOCAL_PACKAGE + path, data);
  }

  /** An asset of the model. Without a server, records lie one level deeper. */
  async writeAsset(kind: AssetKind, name: string, data: Uint8Array | object): Promise<void> {
    const requestId = contentPaths.requestId(MODEL, kind, name);
    const isBinary = data instanceof Uint8Array;
    await this.write(contentPaths.asset(requestId), isBinary ? data : JSON.stringify(data));
    await this.write(
      LOCAL_PACKAGE + localPaths.asset(`${MODEL}/${name}`),
      isBinary ? data : JSON.stringify({ asset: data }),
    );
  }

  hasAsset(kind: AssetKind, name: string): boolean {
    return this.written.has(contentPaths.asset(contentPaths.requestId(MODEL, kind, name)));
  }
}
