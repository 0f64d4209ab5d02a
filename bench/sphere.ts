/**
 * Lays a grid of 7 by 7 points over a sphere and joins them into 72 triangles.
 */
const RINGS = 6;

/** A small round mesh, as plain numbers that any library takes. */
export function createSphere(radius: number) {
  const positions: number[] = [];
  const normals: number[] = [];
  const indices: number[] = [];
  for (let ring = 0; ring <= RINGS; ring++) {
    for (let sector = 0; sector <= RINGS; sector++) {
      const polar = (ring / RINGS) * Math.PI;
      const azimuth = (sector / RINGS) * 2 * Math.PI;
      const across = Math.sin(polar);
      const normal = [across * Math.cos(azimuth), Math.cos(polar), -across * Math.sin(azimuth)];
      normals.push(...normal);
      positions.push(...normal.map((value) => value * radius));
      // The last ring and sector only close the cells before them; sector 6 lies where sector 0
      // does.
      if (ring === RINGS || sector === RINGS) continue;
      const corner = ring * (RINGS + 1) + sector;
      const below = corner + RINGS + 1;
      // For ring 0 and sector 0 these are 0, 7, 1 and 7, 8, 1: counterclockwise, seen from
      // outside.
      indices.push(corner, below, corner + 1, below, below + 1, corner + 1);
    }
  }
  return { positions, normals, indices };
}
