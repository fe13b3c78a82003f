import { commands } from "vitest/browser";

/** The page keeps this from file to file. */
let isOverPage = true;

const follow = ({ isTrusted }: Event) => {
  isOverPage ||= isTrusted;
};
window.addEventListener("mouseover", follow, true);

/** Takes the pointer out of the page if it is there. To ask the browser for it takes longer than many a test. */
export default async function parkPointer(): Promise<void> {
  if (!isOverPage) return;
  await commands.parkPointer();
  isOverPage = false;
}
