import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { environment } from '../../shell/environment/environment';
import { StoryPictureComponent } from './story-picture.component';

const { root } = environment;
const { localBaseDirectory } = globalThis;
afterEach(() => {
  environment.root = root;
  globalThis.localBaseDirectory = localBaseDirectory;
});

it.each([
  ['module', undefined, '/anatomy/thumbs/modules/view-1/large/index.jpg'],
  ['module', '/', '/anatomy/thumbs/modules/view-1/large/index.jpg'],
  ['module', 'files/', 'files/thumbs/modules/view-1/large/index.jpg'],
  ['bookmark', undefined, '/anatomy/thumbs/views/1.jpg'],
])('finds the picture of a %s where its host keeps content (%s)', async (type, folder, address) => {
  environment.root = '/anatomy/';
  globalThis.localBaseDirectory = folder;
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const fixture = TestBed.createComponent(StoryPictureComponent);
  fixture.componentRef.setInput('contentId', 'view-1');
  fixture.componentRef.setInput('contentType', type);
  fixture.detectChanges();
  const view = { id: 'view-1', type, thumbnail_url: '/thumbs/views/1.jpg' };
  for (const request of TestBed.inject(HttpTestingController).match(() => true)) {
    request.flush({ bookmark_info: view });
  }
  await fixture.whenStable();
  const picture: HTMLElement = fixture.nativeElement.querySelector('.story-picture');
  expect(picture.style.backgroundImage).toBe(`url("${address}")`);
});
