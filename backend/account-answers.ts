/*
 * Answers the requests of a sign-in and team service from memory. `answer` looks at method and
 * path in two rounds: first what anybody may ask, then, after the check for a session, what
 * belongs to the person signed in. Signing in puts a random id into both `sessions` and the
 * cookie, by which later requests are recognised. Profile and invitations are kept on the object,
 * and the team answers are built from them each time.
 */
import { randomUUID } from 'node:crypto';

interface Answer {
  status: number;
  body: object;
  cookie?: string;
}
interface Person {
  user_id: number;
  user_email: string;
  /**
   * Invited people have no names here, only an email and a role.
   */
  user_first_name?: string;
  user_last_name?: string;
  user_role: object;
}

const EMAIL = 'ada@harbour.example';
const PASSWORD = 'heart-and-lung';
const ROLES = [
  { role_id: 1, role_name: 'viewer', role_display_name: 'Viewer' },
  { role_id: 2, role_name: 'creator', role_display_name: 'Creator' },
  { role_id: 3, role_name: 'admin', role_display_name: 'Admin' },
];

/**
 * Takes 'abc' from 'a=1; session=abc'. The start or '; ' in front keeps a cookie called
 * 'oldsession' from matching.
 */
const SESSION = /(?:^|; )session=([^;]+)/;
/** Scripts can't read it, and pages of other sites can't use it. */
const toCookie = (session: string): string =>
  `session=${session}; Path=/; HttpOnly; SameSite=Strict`;

const give = (results: unknown): Answer => ({ status: 200, body: { results } });
const refuse = (status: number, message: string): Answer => ({
  status,
  body: { error: { error_id: '', message: `['${message}']` } },
});
/** However its capitals are written. */
const isSameEmail = (email: string, other: string) => email.toLowerCase() === other.toLowerCase();

/** The one account of the stand-in, and its team. They last until it ends. */
export class Account {
  /** Of the browsers that are signed in. */
  private readonly sessions = new Set<string>();
  private profile = {
    id: 1,
    email: EMAIL,
    first_name: 'Ada',
    last_name: 'Moor',
    organizations: [{ id: 7, eid: 'harbour', name: 'Harbour School', user_role: ROLES[1] }],
  };
  private readonly invited: Person[] = [];

  /** Nothing for what it doesn't know. */
  async answer(
    method: string,
    path: string,
    _query: URLSearchParams,
    body: Body,
    cookies: string,
  ): Promise<Answer | undefined> {
    const ask = `${method} ${path}`;
    const session = cookies.match(SESSION)?.[1] ?? '';
    const isSignedIn = this.sessions.has(session);
    switch (ask) {
      case 'GET /ws/user/is/signed-in':
        return give({ signed_in: isSignedIn });
      case 'POST /ws/user/sign/in': {
        const { email, password } = await body.json();
        if (!isSameEmail(email, EMAIL) || password !== PASSWORD) {
          return refuse(401, 'The email or the password is wrong.');
        }
        const fresh = randomUUID();
        // Signing in again replaces the session of this browser, so its former id no longer
        // counts.
        this.sessions.delete(session);
        this.sessions.add(fresh);
        return { ...give({}), cookie: toCookie(fresh) };
      }
      case 'GET /ws/user/sign/out':
        this.sessions.delete(session);
        // An age of 0 makes the browser drop the cookie; the id itself has already left the set.
        return { ...give({}), cookie: `${toCookie('')}; Max-Age=0` };
      case 'GET /ws/organization/user/roles':
        return give({ user_roles: ROLES });
    }
    // Other paths give undefined before the sign-in check, so that they never end in a 401. A
    // listed path with another method does, unless somebody is signed in; then the default below
    // gives undefined.
    const isOwn = /^\/ws\/(user\/profile|organization\/(users|invite))$/.test(path);
    if (!isOwn) return undefined;
    if (!isSignedIn) return refuse(401, 'Please sign in.');
    switch (ask) {
      case 'GET /ws/user/profile':
        return give(this.profile);
      case 'POST /ws/user/profile': {
        const { first_name, last_name } = await body.json();
        if (!first_name) return refuse(400, 'Please give a first name.');
        this.profile = { ...this.profile, first_name, last_name };
        return give({});
      }
      case 'GET /ws/organization/users':
        return give({ users: [this.self] });
      case 'GET /ws/organization/invite':
        return give({
          invites: this.invited.map((person) => ({
            inviter_user: this.self,
            invitee_user: person,
          })),
        });
      case 'POST /ws/organization/invite': {
        const { invite_emails } = await body.json();
        // The emails are handled in order, and each accepted one is noted before the next is
        // looked at: the same address twice gives one success and one error. `invite` can be
        // passed bare because it is an arrow function that keeps its `this`.
        return give({ results_summary: { messages: invite_emails.map(this.invite) } });
      }
      default:
        return undefined;
    }
  }

  private get self(): Person {
    const { id, email, first_name, last_name } = this.profile;
    return {
      user_id: id,
      user_email: email,
      user_first_name: first_name,
      user_last_name: last_name,
      user_role: ROLES[1],
    };
  }

  /** Each on its own: some may be refused. */
  private readonly invite = (entry: { user_email: string; role_id: number }) => {
    const { user_email: email, role_id } = entry;
    // The account's own email counts as known too.
    const isKnown = [this.self, ...this.invited].some(({ user_email }) =>
      isSameEmail(user_email, email),
    );
    if (isKnown) return { status: 'error', reason: 'Already in the team', email };
    const role = ROLES.find((other) => other.role_id === role_id)!;
    // The account itself has id 1, so the first invited person gets 2 and the second 3. Numbers
    // stay unique because nobody is ever removed from the list.
    this.invited.push({ user_id: 2 + this.invited.length, user_email: email, user_role: role });
    return { status: 'success', reason: '', email };
  };
}
