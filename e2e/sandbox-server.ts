import type { APIRequestContext } from '@playwright/test';
import type { LoggedRequest } from '../sandbox/edition-server.ts';
import type { Fault } from '../sandbox/faults.ts';

/** The server's side of a journey: what reached it, and what goes wrong there. */
export class SandboxServer {
  private readonly request: APIRequestContext;
  private readonly address: string;

  constructor(request: APIRequestContext, address: string) {
    this.request = request;
    this.address = address;
  }

  /** Replaces the faults so far. */
  async fail(...faults: Fault[]): Promise<void> {
    await this.request.post(`${this.address}/sandbox/faults`, { data: faults });
  }

  /** Without a message, the maintenance is over. */
  async maintain(message?: string): Promise<void> {
    await this.request.post(`${this.address}/sandbox/maintenance`, { data: { message } });
  }

  /** The office edits a form. */
  async addVersion(name: string): Promise<void> {
    await this.request.post(`${this.address}/sandbox/versions`, { data: { name } });
  }

  async requests(path = '/api/*'): Promise<LoggedRequest[]> {
    return (await this.request.get(`${this.address}/sandbox/requests`, { params: { path } })).json();
  }

  /** What the app sent there to be saved, the earliest first. */
  async saves<Body>(path: string): Promise<Body[]> {
    return (await this.requests(path)).filter(({ method }) => method === 'POST').map(({ body }) => body as Body);
  }

  /** What it answers whoever uses the app. */
  async read<Reply>(path: string): Promise<Reply> {
    const { token, uid, organisationid } = (await this.requests()).at(-1)!.headers;
    const headers = { token, uid, organisationid };
    return (await this.request.get(this.address + path, { headers })).json();
  }
}
