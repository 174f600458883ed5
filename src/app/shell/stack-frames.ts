import type { StackFrame } from '@capacitor-firebase/crashlytics';

// "at save (https://host/main.js:12:34)" in Chromium, "save@capacitor://host/main.js:12:34" in WebKit
const LINE = /^\s*(?:at )?(?:(?<functionName>.*?)(?: \(|@))?(?<fileName>[^\s()@]+):(?<lineNumber>\d+):\d+\)?$/;

/** The frames of an error, the innermost first; none when the error tells none. */
export function stackFrames(error: unknown): StackFrame[] {
  const lines = error instanceof Error ? (error.stack ?? '').split('\n') : [];
  return lines.flatMap(line => {
    const { functionName, fileName, lineNumber } = LINE.exec(line)?.groups ?? {};
    return fileName ? [{ functionName: functionName || 'anonymous', fileName, lineNumber: Number(lineNumber) }] : [];
  });
}
