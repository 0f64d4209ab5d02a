/*
 * Takes a reader through the quiz of one story in a real browser, first by keyboard and then by
 * mouse. Both tests share one page, opened once, and the second starts from the results that the
 * first leaves on screen, so they work only in this order. Listeners set inside the page note the
 * engine's quiz events in a log there, and the tests compare that log with what they did.
 */
import { EngineEvent } from '../sdk/engine-bridge/engine-event';
import { HEART, openPage, waitForRest, type OpenPage } from './story-page';

const EVENTS = Object.values(EngineEvent).filter((name) => name.startsWith('quiz.'));
const WIDE = { width: 1280, height: 720 };
const TURNED = { width: 420, height: 800 };

let app: OpenPage;

beforeAll(async () => {
  app = await openPage(`/sdk/?id=${HEART}`, WIDE);
  await app.page.getByRole('button', { name: 'View Menu' }).click();
  // The function is sent to the page as text and can't see this module's variables, so the names
  // go along as an argument. An event such as quiz.entered is logged as entered.
  await app.page.evaluate((events) => {
    const log: string[] = [];
    Object.assign(window, { log });
    for (const event of events) Orvex.events.on(event, () => log.push(event.split('.')[1]));
  }, EVENTS);
});
afterEach(() => expect(app.problems).toEqual([]));
afterAll(() => app?.close());

/**
 * Emptying the array in place matters: the listeners hold on to this very array, and a new one on
 * window would stay empty. What is read once isn't seen by the next read.
 */
const readEvents = () => app.page.evaluate(() => (window as any).log.splice(0).join(' '));
async function press(...keys: string[]): Promise<void> {
  for (const key of keys) await app.page.keyboard.press(key);
}
const waitFor = (text: string) => app.page.getByText(text).first().waitFor();
const waitUntilComplete = () => app.page.locator('[type=submit]:not([disabled])').waitFor();

it('is answered with the keyboard alone, whatever it asks', async () => {
  const { page } = app;
  await page.getByRole('menuitem', { name: 'Take Quiz', disabled: false }).press('Enter');
  await waitFor('Feel your own heart');
  await page.getByRole('button', { name: 'Next Question' }).press('Space');

  await waitFor('How many chambers');
  // Two presses of the arrow choose twice, which gives the two answerSelected expected below.
  await press('Tab', 'ArrowDown', 'ArrowDown');
  await waitUntilComplete();
  await press('Enter');
  await waitFor('Two atria and two ventricles.');
  await press('Tab', 'Enter');

  await waitFor('Name the numbered parts');
  // First letters: on a busy machine, a later one would come so late that it chooses another name.
  for (const letter of ['a', 'p', 'r', 'l']) await press('Tab', letter);
  await waitUntilComplete();
  await press('Tab', 'Enter');
  await waitFor('The pulmonary trunk carries');
  await press('Tab', 'Enter');

  await waitFor('More heart attacks');
  await waitForRest(page);
  await page.getByRole('button', { name: 'Select the structure in the middle' }).press('Enter');
  await waitUntilComplete();
  await page.getByRole('button', { name: 'Submit' }).press('Enter');
  await waitFor('Incorrect! You selected:');
  await page.getByRole('button', { name: 'See Results' }).press('Enter');
  // Four steps are loaded but three count: the opening one is left out, and the last was answered
  // wrongly, hence 2 of 3.
  await waitFor('You answered 2 of 3 questions correctly.');

  const step = 'questionLoaded answerSelected answerSubmitted';
  expect(await readEvents()).toBe(
    [
      'questionLoaded entered answerSelected answerSubmitted',
      'questionLoaded answerSelected answerSelected answerSubmitted',
      'questionLoaded answerSelected answerSelected answerSelected answerSelected answerSubmitted',
      `${step} completed`,
    ].join(' '),
  );
});

it('is taken again with nothing left over, and goes on when the device is turned', async () => {
  const { page } = app;
  await page.getByRole('button', { name: 'Take Again' }).click();
  // The second click must not skip the question that the first one brings up.
  await page.getByRole('button', { name: 'Next Question' }).dblclick();
  await waitFor('How many chambers');
  expect(await page.locator('app-view-quiz :checked').count()).toBe(0);
  // Without force, Playwright would wait for the disabled button to become enabled.
  await page.getByRole('button', { name: 'Submit', disabled: true }).dblclick({ force: true });
  expect(await page.evaluate(() => getSelection()!.toString().trim())).toBe('');
  await page.getByText('Two', { exact: true }).click();
  expect(await page.locator('app-view-quiz :checked').count()).toBe(1);

  await page.setViewportSize(TURNED);
  await page.locator('app-view-drawer app-view-quiz').waitFor();
  // The column takes its quiz along while it moves out.
  await expect.poll(() => page.locator('app-view-quiz').count()).toBe(1);
  expect(await page.getByRole('radio', { name: 'Two' }).isChecked()).toBe(true);
  await page.getByText('Four', { exact: true }).click();
  await page.getByRole('button', { name: 'Submit' }).click();
  await waitFor('Two atria and two ventricles.');

  const exit = page.getByRole('button', { name: 'Exit Quiz' });
  await exit.dblclick();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
  await waitFor('Two atria and two ventricles.');
  expect(await exit.evaluate((button) => button === document.activeElement)).toBe(true);
  await exit.click();
  // Exact, as the name would otherwise match Exit Quiz too.
  await page.getByRole('button', { name: 'Exit', exact: true }).click();
  await page.locator('app-view-quiz').waitFor({ state: 'detached' });
  // Nothing comes between the two names: the cancelled exit has sent no event.
  expect((await readEvents()).endsWith('answerSubmitted exited')).toBe(true);
});
