import { Orvex } from './orvex';

/** Brings the whole engine up on a page of its own, with a server that stays silent. */
export function startEngine(): void {
  document.body.innerHTML = `
    <div style="width: 64px; height: 64px">
      <canvas id="theCanvas"></canvas><canvas id="annotationCanvas"></canvas>
    </div>`;
  vi.spyOn(Orvex.assets.server, 'init').mockImplementation(() => {});
  Orvex.init.init();
}
