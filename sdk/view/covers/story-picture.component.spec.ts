/*
 * Checks which image address the story picture ends up with, for modules and bookmarks and for
 * several content folders of the host. Each case sets two globals, opens the component, answers
 * the requests it made and reads the background from the page.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { environment } from '../../shell/environment/environment';
import { StoryPictureComponent } from './story-picture.component';

/**
 * Both values are shared by the whole test run, so they are kept here and put back after each
 * test.
 */
const { root } = environment;
const { localBaseDirectory } = globalThis;
afterEach(() => {
  environment.root = root;
  globalThis.localBaseDirectory = localBaseDirectory;
});

function open(contentId: string, contentType: string) {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const fixture = TestBed.createComponent(StoryPictureComponent);
  fixture.componentRef.setInput('contentId', contentId);
  fixture.componentRef.setInput('contentType', contentType);
  // This first pass starts the resource, so its requests are already waiting when match collects
  // them.
  fixture.detectChanges();
  return { fixture, requests: TestBed.inject(HttpTestingController).match(() => true) };
}

it.each([
  ['module', undefined, '/anatomy/thumbs/modules/view-1/large/index.jpg'],
  ['module', '/', '/anatomy/thumbs/modules/view-1/large/index.jpg'],
  ['module', 'files/', 'files/thumbs/modules/view-1/large/index.jpg'],
  ['bookmark', undefined, '/anatomy/thumbs/views/1.jpg'],
])('finds the picture of a %s where its host keeps content (%s)', async (type, folder, address) => {
  // Root and folder must be set before open(), as the address is worked out while the component
  // loads.
  environment.root = '/anatomy/';
  globalThis.localBaseDirectory = folder;
  const { fixture, requests } = open('view-1', type);
  const view = { id: 'view-1', type, thumbnail_url: '/thumbs/views/1.jpg' };
  // A row that sends no request simply skips this loop.
  for (const request of requests) request.flush({ bookmark_info: view });
  await fixture.whenStable();
  const picture: HTMLElement = fixture.nativeElement.querySelector('.story-picture');
  expect(picture.style.backgroundImage).toBe(`url("${address}")`);
});

// An empty id makes the resource's params undefined, which leaves it idle.
it('asks for nothing while no story is named', () => {
  expect(open('', 'bookmark').requests).toEqual([]);
});
