const SIZE = 320;
/** As wide as the column where it is 200 px high, as slideshows are. */
const HEIGHT = (SIZE * 200) / 272;
const MIDDLE = SIZE / 2;
const ROOM = 84;
/** Drawn so much larger where there is room. */
const SCALE = 3;

/** How much of the room deposits take, and whether a clot closes the rest. */
const STAGES = {
  healthy: { deposits: 0, isClosed: false },
  narrowed: { deposits: 0.62, isClosed: false },
  closed: { deposits: 0.62, isClosed: true },
};

/** A coronary artery, cut across, on its way to a heart attack. */
export function drawArteries(): Record<string, string> {
  return Object.fromEntries(
    Object.entries(STAGES).map(([name, stage]) => [`artery-${name}.svg`, drawArtery(stage)]),
  );
}

function drawArtery({ deposits, isClosed }: (typeof STAGES)['healthy']): string {
  const rest = ROOM * (1 - deposits);
  // What is left of the room lies at the upper right of it.
  const shift = 0.62 * (ROOM - rest);
  const room = { x: MIDDLE + shift, y: MIDDLE - shift, radius: rest };
  const ring = (radius: number, color: string, more = '') =>
    `<circle cx="${MIDDLE}" cy="${MIDDLE}" r="${radius}" fill="${color}"${more}/>`;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${SCALE * SIZE}" height="${SCALE * HEIGHT}" viewBox="0 ${MIDDLE - HEIGHT / 2} ${SIZE} ${HEIGHT}">
  <defs>
    <radialGradient id="blood"><stop offset="0" stop-color="#d9362c"/><stop offset="1" stop-color="#a31a17"/></radialGradient>
  </defs>
  <rect width="${SIZE}" height="${SIZE}" fill="#f6efe5"/>
  ${ring(114, '#e6b8a2')}
  ${ring(104, '#c4574a')}
  ${ring(ROOM + 5, '#f2d5c4')}
  ${ring(ROOM, deposits ? '#efc96b' : 'url(#blood)')}
  ${deposits ? drawCrumbs() : ''}
  <circle cx="${room.x}" cy="${room.y}" r="${room.radius}" fill="${isClosed ? '#55100f' : 'url(#blood)'}" stroke="#f2d5c4" stroke-width="4"/>
  ${drawCells(room, isClosed)}
</svg>`;
}

/** Fat in the deposits. */
function drawCrumbs(): string {
  return scatter(26, 70)
    .filter(([x, y]) => x - y < 10)
    .map(([x, y], index) => {
      return `<circle cx="${MIDDLE + x}" cy="${MIDDLE + y}" r="${3 + (index % 3) * 2}" fill="#f9e3a4"/>`;
    })
    .join('');
}

/** Red blood cells. In a clot they lie close together. */
function drawCells(room: { x: number; y: number; radius: number }, isClosed: boolean): string {
  const count = isClosed ? 16 : Math.ceil((room.radius / 18) ** 2);
  return scatter(count, room.radius - 10)
    .map(([x, y], index) => {
      const place = `translate(${(room.x + x).toFixed(1)} ${(room.y + y).toFixed(1)}) rotate(${index * 47})`;
      return `<ellipse rx="7.5" ry="5" transform="${place}" fill="${isClosed ? '#8c1d1a' : '#ef6a5c'}"/>`;
    })
    .join('');
}

/** Places spread evenly over a disc, as the seeds of a sunflower are. */
function scatter(count: number, radius: number): [x: number, y: number][] {
  return Array.from({ length: count }, (_, index) => {
    const distance = radius * Math.sqrt((index + 0.5) / count);
    const angle = index * 2.39996;
    return [distance * Math.cos(angle), distance * Math.sin(angle)];
  });
}
