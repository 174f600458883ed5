import { type Calls, Refusal } from './call.ts';

/** An e-mail or a text message that would have been sent. */
export interface Message {
  to: string;
  text: string;
  at: number;
}

export const messageCalls: Calls = {
  'POST /api/messaging/smsInvite': ({ world, body }) => {
    const { phoneNumber, message } = body as { phoneNumber: string; message: string };
    if (!/^\+\d{6,15}$/.test(phoneNumber.replace(/[ ()-]/g, ''))) {
      throw new Refusal(400, 'This is not an international phone number');
    }
    world.messages.push({ to: phoneNumber, text: message, at: Date.now() });
    return { sent: true };
  },

  // what was sent stands in the sandbox's list of requests
  'POST /api/audit/appLogs': () => ({ received: true }),
  'POST /api/googleAI/logUsage': () => ({ received: true }),
};
