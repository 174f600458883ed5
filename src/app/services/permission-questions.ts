import { Turns } from './turns';

/** Android shows one question for a permission at a time, and answers any other itself, as if nobody wanted to. */
export const permissionQuestions = new Turns();
