import { TestBed } from '@angular/core/testing';
import { LayoutService } from '../../ui/layout/layout.service';
import { UIElement } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import { ViewStateDefaults } from '../../shell/view/view.model';
import { ViewService } from '../../ui/view-service/view.service';
import { watchKeyboard } from './keyboard';

const { Search, Help, Toolbar, Tools, ColumnToggle } = UIElement;
const KEYS = ['2', 'Delete', '/', '?', ',', 'PageDown', 'R'];

it.each([
  [[], ['drawer', 'nextChapter', 'resetChapter']],
  [
    [Search, Help],
    ['toggleSearch', 'toggleHelp', 'drawer', 'nextChapter', 'resetChapter'],
  ],
  [
    [Toolbar, Tools, ColumnToggle],
    ['selectTool', 'hideSelectedStructures', 'toggleColumn', 'nextChapter', 'resetChapter'],
  ],
])('opens and takes with keys only what the page offers: %j', (offered, expected) => {
  const isOffered = (element: UIElement) => (offered as UIElement[]).includes(element);
  const done: unknown[] = [];
  const view = new Proxy({}, { get: (_, name) => () => done.push(name) });
  const layout = { isUIHidden: () => false, isUIEnabled: isOffered, isVisible: isOffered };
  TestBed.configureTestingModule({
    providers: [provideTestStore([], { view: ViewStateDefaults })],
  });
  TestBed.overrideProvider(ViewService, { useFactory: () => view, deps: [] });
  TestBed.overrideProvider(LayoutService, { useValue: layout });
  TestBed.runInInjectionContext(() => watchKeyboard(() => !!done.push('drawer')));
  for (const key of KEYS) {
    const press = { key, ctrlKey: key === ',', bubbles: true };
    document.body.dispatchEvent(new KeyboardEvent('keydown', press));
  }
  expect(done).toEqual(expected);
});
