/** Brings the engine up on the page of a spec, with an asset server that stays silent. */
export function startEngine(): void {
  document.body.innerHTML = `
    <div style="width: 64px; height: 64px">
      <canvas id="theCanvas"></canvas><canvas id="annotationCanvas"></canvas>
    </div>`;
  vi.spyOn(Orvex.assets.server, 'init').mockImplementation(() => {});
  Orvex.init.init();
}
