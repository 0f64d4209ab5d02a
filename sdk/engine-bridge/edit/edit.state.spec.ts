/*
 * Drives the editor's layout and paint states by actions and checks them through selectors and
 * local storage. Each test calls `createStore` itself, as the capture test has to set the
 * application and the stored value before the states are constructed. Local storage and
 * `environment` outlive a test, so `afterEach` resets both.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { StorageKey } from '../../shell/storage/storage-keys';
import { StorageService } from '../../shell/storage/storage.service';
import { provideTestStore } from '../../shell/testing/test-store';
import { EngineRecipe } from '../paint/engine-recipe';
import { RedTintRecipe } from '../paint/paint-presets';
import * as PaintActions from './edit-paint.actions';
import { Palette } from './edit-paint.model';
import * as PaintSelectors from './edit-paint.selectors';
import { EditPaintState } from './edit-paint.state';
import * as EditActions from './edit.actions';
import { EditView } from './edit.model';
import * as EditSelectors from './edit.selectors';
import { EditState } from './edit.state';

const gray = (brightness: number): EngineRecipe => ({ brightness });

describe('the editor', () => {
  const { application } = environment;
  let store: Store;

  // Drops what `dispatch` returns, so the handlers must finish synchronously for the expectations
  // that follow.
  const dispatch = (...actions: object[]) => actions.forEach((action) => store.dispatch(action));
  const stored = (key: StorageKey) => TestBed.inject(StorageService).getLocalJSON(key);

  function createStore(): void {
    TestBed.configureTestingModule({ providers: [provideTestStore([EditState, EditPaintState])] });
    store = TestBed.inject(Store);
  }

  afterEach(() => {
    environment.application = application;
    localStorage.clear();
  });

  it('goes through its views in a circle', () => {
    createStore();
    const goFrom = (view: string, action: object) => {
      dispatch(new EditActions.SetView(view as EditView), action);
      return store.selectSnapshot(EditSelectors.getView);
    };
    // Label has index 1 and gives (1 + 1) % 5 = 2, paint; quiz, 4, wraps to 0. The unknown 'gone'
    // has index -1, so it too lands on 0, chapter.
    const next = ['label', 'quiz', 'gone'].map((view) => goFrom(view, new EditActions.NextView()));
    expect(next).toEqual(['paint', 'chapter', 'chapter']);
    const { PreviousView } = EditActions;
    // Backwards, chapter asks for `at(-1)`, the last view. 'gone' is first raised from -1 to 0 and
    // so ends on quiz as well.
    const previous = ['label', 'chapter', 'gone'].map((view) => goFrom(view, new PreviousView()));
    expect(previous).toEqual(['chapter', 'quiz', 'quiz']);
  });

  it('starts over with its paint', () => {
    createStore();
    // 'constructor' must match no column, though plain objects inherit a member of that name.
    // `ShowTreeNodeIds` without a value flips false to true.
    dispatch(
      new EditActions.ShowColumn('footer', false),
      new EditActions.ShowColumn('constructor' as 'left', false),
      new EditActions.ShowTreeNodeIds(),
      new PaintActions.ClearCurrentRecipe(),
    );
    const flags = () =>
      [EditSelectors.getShowFooter, EditSelectors.getShowTreeNodeIds].map((selector) =>
        store.selectSnapshot(selector),
      );
    expect(flags()).toEqual([false, true]);
    expect(store.selectSnapshot(PaintSelectors.getCurrentRecipeForEngine)).toBeNull();
    dispatch(new EditActions.Reset());
    expect(flags()).toEqual([true, false]);
    expect(store.selectSnapshot(PaintSelectors.getCurrentRecipe)).toEqual(RedTintRecipe);
  });

  it.each([
    [Application.Studio, false],
    [Application.Viewer, true],
  ])('remembers in the application %s whether pictures are taken', async (name, expected) => {
    // Has to come before `createStore`: EditState compares the application once, on construction.
    environment.application = name;
    localStorage.setItem(StorageKey.AutoCapture, 'false');
    createStore();
    // The stored value is read in a timer; this one is set later and fires after it.
    await new Promise((resolve) => setTimeout(resolve));
    expect(store.selectSnapshot(EditSelectors.getAutoCapture)).toBe(expected);
    dispatch(new EditActions.AutoCapture(true));
    // Studio overwrites the stored false with true. The viewer writes nothing, so the false from
    // above is still there.
    expect(stored(StorageKey.AutoCapture)).toBe(!expected);
  });

  it('keeps the fourteen latest recipes, each once', () => {
    createStore();
    for (let i = 1; i <= 15; i++) dispatch(new PaintActions.AddRecentRecipe(gray(i)));
    // Fifteen additions push out 1 and leave 15 down to 2. Adding 2 again neither doubles it nor
    // moves it to the front.
    dispatch(new PaintActions.AddRecentRecipe(gray(2)));
    const recent = store.selectSnapshot(PaintSelectors.getRecentRecipes);
    expect(recent.map(({ brightness }) => brightness)).toEqual(
      Array.from({ length: 14 }, (_, i) => 15 - i),
    );
    expect(stored(StorageKey.RecentRecipes)).toEqual(recent);
  });

  it('sorts the recipes of all chapters', () => {
    createStore();
    // The second gray(3) of chapter a drops out while the others keep their order, and a chapter
    // without recipes gets an empty list.
    dispatch(
      new PaintActions.SetStoryRecipesForChapter('a', [gray(3), gray(1), gray(3)]),
      new PaintActions.SetStoryRecipesForChapter('b', [gray(2), gray(1)]),
      new PaintActions.SetStoryRecipesForChapter('c'),
    );
    expect(store.selectSnapshot(PaintSelectors.getStoryRecipes)).toEqual({
      a: [gray(3), gray(1)],
      b: [gray(2), gray(1)],
      c: [],
    });
    const all = store.selectSnapshot(PaintSelectors.getUniqueStoryRecipes);
    expect(all).toEqual([gray(1), gray(2), gray(3)]);
  });

  it('keeps palettes for the next time', () => {
    createStore();
    const palettes = () => store.selectSnapshot(PaintSelectors.getPalettes);
    const blank: Palette = { id: '', recipes: [], open: false, name: 'Bones' };
    dispatch(new PaintActions.AddPalette(blank), new PaintActions.AddPalette(blank));
    // Both come from the same object but need ids of their own, or removing `other` would not
    // leave the first in place.
    const [{ id }, other] = palettes();
    dispatch(
      new PaintActions.AddRecipeToPalette(gray(1), id),
      new PaintActions.TogglePalette(id),
      new PaintActions.RemovePalette(other.id),
    );
    expect(id).toMatch(/^palette-/);
    expect(palettes()).toEqual([{ id, recipes: [gray(1)], open: true, name: 'Bones' }]);
    expect(stored(StorageKey.PaintPalettes)).toEqual(palettes());
    // With the storage emptied, any write would show: toggling an unknown palette must not save.
    localStorage.clear();
    dispatch(new PaintActions.TogglePalette('gone'));
    expect(stored(StorageKey.PaintPalettes)).toBeNull();
  });
});
