/*
 * Shows the camera's position, distance and zoom as small text over the scene. Camera events of
 * the engine are thinned out and written to one signal, which the template reads.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { auditTime } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineService } from '../../engine-bridge/engine.service';
import { createListener } from '../../shell/store/create-listener';

/** In ms. */
const READ_WINDOW = 50;

/** Where the camera is, for those who write content. */
@Component({
  selector: 'app-engine-camera-position',
  template: `
    <div class="engine-camera-position">
      X:{{ camera().x }} Y:{{ camera().y }} Z:{{ camera().z }} Dist:{{ camera().dist }} Zoom:{{
        camera().zoom
      }}<br />
    </div>
  `,
  styles: `
    .engine-camera-position {
      position: absolute;
      top: 8px;
      right: 8px;
      z-index: 10;
      color: #fff;
      font-size: 10px;
      text-shadow: 0 0 2px #000;
      pointer-events: none;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EngineCameraPositionComponent {
  /**
   * Zeros stand here until the first camera event.
   */
  protected readonly camera = signal({ x: '0', y: '0', z: '0', dist: '0', zoom: 0 });

  constructor() {
    const updates = inject(EngineService).getEvent(EngineEvent.CameraUpdated);
    // `auditTime` passes on the latest event of each window, so the text changes at most 20 times
    // a second and still ends on the last position. Coordinates are rounded, 12.6 to 13. The zoom
    // isn't taken from the event but asked of the renderer, as a percentage rounded down: 0.457
    // gives 45.
    createListener().follow(updates.pipe(auditTime(READ_WINDOW)), ({ eye, dist }) =>
      this.camera.set({
        x: eye.x.toFixed(),
        y: eye.y.toFixed(),
        z: eye.z.toFixed(),
        dist: dist.toFixed(),
        zoom: Math.floor(100 * Orvex.renderer.camera.getZoom()),
      }),
    );
  }
}
