import { Hono } from 'hono';
import type { Account } from './accounts.ts';
import { Refusal } from './call.ts';
import type { EditionServer } from './edition-server.ts';
import type { RequestVariables } from './request-log.ts';

const TOKEN_SECONDS = 3600;
const WRONG_PASSWORDS_ALLOWED = 5;

/** What the `firebase` package asks for when it is pointed at an emulator. */
export function identityRoutes(server: EditionServer) {
  const routes = new Hono<{ Variables: RequestVariables }>();
  routes.onError((error, c) => {
    if (error instanceof Refusal) {
      return c.json({ error: { code: error.status, message: error.message } }, 400);
    }
    throw error;
  });
  for (const host of ['identitytoolkit.googleapis.com', 'securetoken.googleapis.com']) {
    routes.post(`/${host}/v1/:call`, c => {
      const answer = identityCalls[c.req.param('call')];
      return answer ? c.json(answer(server, c.get('body') as Record<string, string>)) : c.notFound();
    });
  }
  return routes;
}

const identityCalls: Record<string, (server: EditionServer, body: Record<string, string>) => object> = {
  'accounts:signInWithPassword': (server, { email, password }) => {
    const account = findByEmail(server, email);
    if (account.failures >= WRONG_PASSWORDS_ALLOWED) {
      throw new Refusal(400, 'TOO_MANY_ATTEMPTS_TRY_LATER');
    }
    if (account.password !== password) {
      account.failures += 1;
      throw new Refusal(400, 'INVALID_PASSWORD');
    }
    account.failures = 0;
    if (account.secondFactor) {
      return { mfaPendingCredential: 'pending', mfaInfo: [] };
    }
    const idToken = createToken(account);
    return { localId: account.uid, email, idToken, refreshToken: account.uid, expiresIn: String(TOKEN_SECONDS) };
  },

  'accounts:lookup': (server, { idToken }) => {
    const { uid, email } = findByUid(server, uidOfToken(idToken), 'INVALID_ID_TOKEN');
    return {
      users: [{ localId: uid, email, emailVerified: true, providerUserInfo: [{ providerId: 'password', email }] }],
    };
  },

  'accounts:sendOobCode': (server, { email }) => {
    const account = findByEmail(server, email);
    account.failures = 0;
    server.messages.push({ to: account.email, text: 'Follow this link to choose a new password', at: Date.now() });
    return { email };
  },

  token: (server, { refresh_token }) => {
    const account = findByUid(server, refresh_token, 'INVALID_REFRESH_TOKEN');
    const token = createToken(account);
    return {
      access_token: token,
      id_token: token,
      refresh_token,
      expires_in: String(TOKEN_SECONDS),
      token_type: 'Bearer',
      user_id: account.uid,
    };
  },
};

/** The account that a token was made for; undefined when it is none or has expired. */
export function uidOfToken(token: string): string | undefined {
  try {
    const { user_id, exp } = JSON.parse(Buffer.from(token.split('.')[1], 'base64url').toString());
    return exp * 1000 > Date.now() ? user_id : undefined;
  } catch {
    return undefined;
  }
}

/** Unsigned, as an emulator's tokens are: the sandbox guards nothing but demo data. */
function createToken({ uid, email }: Account): string {
  const iat = Math.floor(Date.now() / 1000);
  const claims = { sub: uid, user_id: uid, email, iat, auth_time: iat, exp: iat + TOKEN_SECONDS };
  const encode = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url');
  return `${encode({ alg: 'none', typ: 'JWT' })}.${encode(claims)}.`;
}

function findByEmail({ accounts }: EditionServer, email: string): Account {
  if (!/^\S+@\S+\.\S+$/.test(email)) {
    throw new Refusal(400, 'INVALID_EMAIL');
  }
  const account = accounts.find(account => account.email === email.toLowerCase());
  if (!account) {
    throw new Refusal(400, 'EMAIL_NOT_FOUND');
  }
  return account;
}

function findByUid({ accounts }: EditionServer, uid: string | undefined, refusal: string): Account {
  const account = accounts.find(account => account.uid === uid);
  if (!account) {
    throw new Refusal(400, refusal);
  }
  return account;
}
