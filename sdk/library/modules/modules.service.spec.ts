/*
 * Checks ModulesService against a faked HTTP back end. A test subscribes, picks up the request
 * that this sent, answers it with flush and can then look at the result at once, as the fake
 * answers synchronously. The paths are given to the service's own fields, which hand on the helper
 * functions. One test works on the global scene instead of requests.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { ModulesService } from './modules.service';

describe('ModulesService', () => {
  let service: ModulesService;
  let http: HttpTestingController;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting()],
    });
    service = TestBed.inject(ModulesService);
    http = TestBed.inject(HttpTestingController);
  });
  // Fails a test that leaves a request unexpected, which is what shows that the paths with ".."
  // send nothing.
  afterEach(() => http.verify());

  it.each([
    ['demos/a', { status: 200, statusText: 'OK' }, 'success'],
    ['demos/a.json', { status: 500, statusText: 'Down' }, 'fail'],
  ])('saves %s: %j is a %s', (path, status, result) => {
    const done = vi.fn();
    service.saveModule({ name: 'é~😀' }, path).subscribe(done);
    const sent = http.expectOne('cdb/content/modules/demos/a.json');
    // The tilde (7e) lies just below the escaped range and stays, while é and both halves of the
    // emoji are escaped.
    expect(sent.request.body).toBe('{"name":"\\u00e9~\\ud83d\\ude00"}');
    sent.flush(null, status);
    expect(done).toHaveBeenCalledExactlyOnceWith(result);
  });

  it('lists a folder as content', () => {
    const found = vi.fn();
    service.listContents('client', 'a c', 'scene', true).subscribe(found);
    const contents = [{ name: '/content/modules/client/a c/scene.json' }];
    // The blank is encoded in the request only; the reply names the entry with a plain one.
    http.expectOne('/cdb/ls/content/modules/client/a%20c/scene.json').flush({ contents });
    // The outer array holds the arguments of the call, the inner one is the list of items.
    expect(found.mock.lastCall).toMatchObject([
      [{ id: 'client/a c/scene', title: 'scene', type: 'module' }],
    ]);
  });

  it('asks for nothing outside the store, and says so where answers are awaited', () => {
    const failed = vi.fn();
    const saved = vi.fn();
    service.getState('../../users').subscribe({ error: failed });
    service.listContents('client', '..', '').subscribe({ error: failed });
    service.copyState('a', '../b').subscribe({ error: failed });
    expect(failed).toHaveBeenCalledTimes(3);
    // The same failure arrives here as a value, since saveModule turns errors into a result.
    service.saveModule({}, '../a').subscribe(saved);
    expect(saved).toHaveBeenCalledWith('fail');
  });

  it.each([
    ['heart', null, null],
    [
      'production/maleAdult/heart',
      { relativePath: 'production/maleAdult', sceneName: 'heart' },
      { name: 'heart', primaryCategory: 'production', secondaryCategory: 'maleAdult' },
    ],
    ['demos/heart', { relativePath: 'demos' }, { primaryCategory: 'demos', secondaryCategory: '' }],
  ])('reads the path %s', (path, scene, module) => {
    if (!scene) expect(service.parseScenePath(path)).toBeNull();
    else expect(service.parseScenePath(path)).toMatchObject(scene);
    if (!module) expect(service.generateSaveModule(path)).toBeNull();
    else expect(service.generateSaveModule(path)).toMatchObject({ id: path, ...module });
  });

  it('names the states that the scene takes its assets from, once each', () => {
    // The scene is shared with other tests, so its objects are kept here and put back at the end.
    const { objects } = Orvex.scene;
    Orvex.scene.objects = {
      one: { transformId: '', geometryId: 'm1/geo', materialId: 'm1/mat' },
      two: { renderables: [{ geometryId: 'm2/geo' }], morphId: 'm3/morph' },
    } as unknown as typeof objects;
    // An object's own ids come before those of its renderables, hence m3 before m2. The empty
    // transformId adds nothing.
    expect(service.getUsedStates()).toEqual(['m1', 'm3', 'm2']);
    Orvex.scene.objects = objects;
  });
});
