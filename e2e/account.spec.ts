/*
 * Drives one account page in a browser against a back end whose failures it orders itself:
 * misbehave posts a delay or a failing path, and an empty object ends both. The three tests share
 * the page opened in beforeAll and run in order, as the second relies on the first name that the
 * first one saved. Steps wait for visible text or focus, so a missing message ends in a timeout.
 * Listeners collect requests meanwhile, and the first test judges them at its end.
 */
import type { Page, Route } from 'playwright';
import { isInView, openPage, pressWhileBusy, type OpenPage } from './story-page';

const PASSWORD = 'heart-and-lung';

let account: OpenPage;

beforeAll(async () => {
  account = await openPage('/account.html');
});
afterAll(() => account?.close());

/** The stand-in then answers late, or not at all. */
const misbehave = (changes: { delay?: number; fails?: string }) =>
  account.page.request.post(new URL('/behaviour', account.page.url()).href, { data: changes });

async function signIn(page: Page): Promise<void> {
  await page.getByRole('textbox', { name: 'Email' }).fill('ada@harbour.example');
  await page.locator('input[type=password]').fill(PASSWORD);
  await page.getByRole('button', { name: 'Sign in' }).click();
  await page.getByRole('heading', { name: 'Your account' }).waitFor();
}

it('signs in, changes the profile and invites people, whatever the back end does', async () => {
  const { page, problems } = account;
  const see = (text: string) => page.getByText(text).waitFor();
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const press = (name: string) => button(name).click();
  /** Whoever uses the keyboard goes on from here. */
  const expectFocus = (selector: string) => page.locator(`${selector}:focus`).waitFor();
  const hosts = new Set<string>();
  page.on('request', (request) => hosts.add(new URL(request.url()).host));
  const withPassword: string[] = [];
  // Looks in the address as well as in the body, so a password in a query string would be noticed
  // too.
  page.on('request', (request) => {
    const text = `${request.url()} ${request.postData()}`;
    if (!text.includes(PASSWORD)) return;
    withPassword.push(
      `${new URL(request.url()).pathname} ${request.headers()['content-type'].toLowerCase()}`,
    );
  });

  // Refused, taken for a program, and let in with half of what is needed
  await page.getByRole('textbox', { name: 'Email' }).fill('Ada@harbour.example');
  await page.locator('input[type=password]').fill('wrong');
  const viewport = page.viewportSize()!;
  await page.setViewportSize({ width: 427, height: 200 });
  await pressWhileBusy(button('Sign in'), '**/ws/user/sign/in');
  await see('The email or the password is wrong.');
  const isToldInView = () => isInView(page.getByRole('alert'));
  await expect.poll(isToldInView).toBe(true);
  await page.setViewportSize(viewport);
  await page.locator('input[type=password]').fill(PASSWORD);
  await page.evaluate(() => {
    const botCheck = (globalThis as any).grecaptcha;
    const { execute } = botCheck;
    // Puts the real check back on its first call, so this sign-in is refused and the next one, by
    // Enter, gets through.
    botCheck.execute = async () => {
      botCheck.execute = execute;
      return 'something else';
    };
  });
  await press('Sign in');
  await see('Are you a person? Please try again.');
  // The right password has been typed and submitted by now, yet no request may carry it before the
  // check for programs has passed.
  expect(withPassword).toEqual([]);
  // Signing in succeeds here and only reading the profile fails, which has a message of its own.
  await misbehave({ fails: '/ws/user/profile' });
  await page.locator('input[type=password]').press('Enter');
  await see('Your profile could not be read.');
  await expectFocus('h1');
  await misbehave({ delay: 300 });
  await press('Try again');

  // Blanks alone count as no name.
  await page.getByRole('textbox', { name: 'First name' }).fill('  ');
  await pressWhileBusy(button('Save profile'), '**/ws/user/profile?*');
  await see('Please give a first name.');
  // Markup in a name has to come back as plain text, which the wait for the full name further down
  // confirms.
  await page.getByRole('textbox', { name: 'First name' }).fill('Adele <b>&');
  // The save goes through although the team cannot be read, so both messages must appear.
  await misbehave({ fails: '/ws/organization/users' });
  await press('Save profile');
  await see('Your profile is saved.');
  await see('The team could not be read.');
  await misbehave({});
  await press('Try again');
  await see('Adele <b>& Moor');

  // One of three is refused, on a phone that lies on its side
  await page.setViewportSize({ width: 740, height: 360 });
  await press('Invite members');
  const dialog = page.getByRole('dialog', { name: 'Invite Members' });
  const emails = dialog.getByRole('textbox');
  const send = dialog.getByRole('button', { name: 'Send invites' });
  await emails.fill('jonas@harbour.example, mira');
  await see('mira is not a valid email address.');
  expect(await emails.getAttribute('aria-invalid')).toBe('true');
  await emails.fill('jonas@harbour.example, ada@harbour.example, mira@harbour.example,');
  await send.click({ force: true }); // greyed out
  await see('Please select a valid role.');
  const role = dialog.getByRole('combobox');
  await role.selectOption('Viewer');
  expect(await role.locator('option').allInnerTexts()).toEqual(['--', 'Viewer', 'Creator']);
  await misbehave({ fails: '/ws/organization/invite' });
  await send.click();
  await see('There was an error sending the invites, please try again.');
  await expect.poll(isToldInView).toBe(true);
  await expectFocus('[role=alert]'); // or the view goes back to the button
  await misbehave({});
  // Types before it lets the request go on, so the answer surely arrives in the middle of an
  // address.
  const writeOn = async (route: Route) => {
    await emails.pressSequentially(' lena@harb');
    await route.continue();
  };
  await page.route('**/ws/organization/invite', writeOn, { times: 1 });
  await send.click();
  await see('There was an error sending 1 invite(s).');
  await see('"Already in the team": ada@harbour.example');
  // Goes to whatever has the focus, so the address is completed only if the box has kept focus and
  // caret. Accepted addresses are gone by then, and the refused one stays in front.
  await page.keyboard.type('our.example');
  expect(await emails.inputValue()).toBe('ada@harbour.example, lena@harbour.example');
  // Two spellings of one address make a single invitation.
  await emails.fill('nils@harbour.example, Nils@harbour.example,');
  await page.route('**/ws/organization/invite', writeOn, { times: 1 });
  await dialog.getByRole('button', { name: 'Try Again' }).click();
  await see('1 invite(s) have been sent.');
  await page.keyboard.type('our.example');
  expect(await emails.inputValue()).toBe('lena@harbour.example');
  await pressWhileBusy(send, '**/ws/organization/invite');
  await expectFocus('[role=alert]');
  await dialog.waitFor({ state: 'detached' });
  // Screen readers would read what they have said before the dialog opened.
  expect(await page.getByRole('alert').count()).toBe(0);
  // The account itself, two from the first sending, one from the second and one from the third
  // make five.
  expect(await page.getByRole('listitem').allInnerTexts()).toHaveLength(5);

  // Closed before the answer comes
  await press('Invite members');
  await emails.fill('otto@harbour.example');
  await role.selectOption('Viewer');
  // The answer takes a second, so Cancel comes before it, and the failure must still be told.
  await misbehave({ delay: 1000, fails: '/ws/organization/invite' });
  await send.click();
  await press('Cancel');
  await see('There was an error sending the invites, please try again.');

  await misbehave({ fails: '/ws/user/sign/out' });
  await press('Sign out');
  await see('You are still signed in. Please try again.');
  await misbehave({});
  await pressWhileBusy(button('Sign out'), '**/ws/user/sign/out');
  await page.getByRole('heading', { name: 'Sign in' }).waitFor();
  await expectFocus('input');
  expect(await page.getByText('Adele').count()).toBe(0);
  // Of three attempts only the last sent the real password: the first had a wrong one, and the
  // second stopped at the check.
  expect(withPassword).toEqual(['/ws/user/sign/in application/json; charset=utf-8']);
  expect([...hosts]).toEqual([new URL(page.url()).host]);
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }));
  expect(kept).not.toContain(PASSWORD);
  // The failures ordered above make the browser log bad responses; other problems are not excused.
  expect(problems.filter((problem) => !problem.includes('the server responded'))).toEqual([]);
});

it('keeps what people have typed while they sign in again', async () => {
  const { page } = account;
  const link = page.getByRole('link', { name: 'Open a new tab to sign in' });
  await page.reload(); // without old messages
  await signIn(page);
  await page.getByRole('textbox', { name: 'Last name' }).fill('Moor-Lund');
  // Ends the session without telling the page, which learns of it when it next asks the back end.
  await page.context().clearCookies();
  await page.getByRole('button', { name: 'Save profile' }).click();
  await link.waitFor();
  await page.getByRole('button', { name: 'Invite members' }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('textbox').fill('ida@harbour.example');
  await dialog.getByRole('combobox').selectOption('Viewer');
  await dialog.getByRole('button', { name: 'Send invites' }).click();
  const opening = page.waitForEvent('popup');
  await link.click();
  const beside = await opening;
  beside.setDefaultTimeout(100_000);
  // The new tab shares the cookies of its context, so signing in there revives the first page too.
  await signIn(beside);
  await beside.close();
  // Sends without filling in anything again, so the address and the role must have survived.
  await dialog.getByRole('button', { name: 'Send invites' }).click();
  await dialog.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Save profile' }).click();
  await page.getByText('Adele <b>& Moor-Lund').waitFor();
  await page.getByText('ida@harbour.example').waitFor();
});

it('asks nobody to sign in before it knows whether they are', async () => {
  const { page } = account;
  await page.context().clearCookies();
  // Not knowing is different from being signed out: while this request fails, the page shows an
  // error with a retry, and the form comes only after a clear answer.
  await misbehave({ fails: '/ws/user/is/signed-in' });
  await page.reload();
  await page.getByText('Your profile could not be read.').waitFor();
  await misbehave({});
  await page.getByRole('button', { name: 'Try again' }).click();
  await signIn(page);
});
