/*
 * Runs some work while holding the clipboard, and passes it on even after a failure.
 */
import { commands } from "vitest/browser";

/** Nobody else copies anything meanwhile. */
export default async function withClipboard(work: () => Promise<unknown>): Promise<void> {
  await commands.takeClipboard();
  try {
    await work();
  } finally {
    await commands.passClipboardOn();
  }
}
