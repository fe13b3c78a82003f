import type Lifetime from "vek/ui/util/Lifetime";

/** Within so many milliseconds, nobody has seen that another row has come under the focus. */
const GLANCE = 300;
const PRESSES = [" ", "Enter"];

/** For the row that has the focus in place of the user's own: what he does to it at once is still meant for that one. */
export default function passOverPress(row: HTMLElement, lifetime: Lifetime): void {
  const glance = lifetime.renew("glance");
  glance.start("end", GLANCE, () => glance.end());
  const hear = (event: KeyboardEvent) => {
    if (event.target !== row || !PRESSES.includes(event.key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  glance.listen(window, "keydown", hear, { capture: true });
}
