const covered = new Set<HTMLElement>();
let watcher: MutationObserver | undefined;
let topmost: HTMLElement | null = null;

function uncover(part: HTMLElement): void {
  part.inert = false;
  covered.delete(part);
}

/**
 * Puts all that lies behind a window out of the reach of the keyboard and of screen readers: that window may be the
 * unlock screen. Without a window the settings are on top, or else the page is free again. Native dialogs and notices lie
 * over every window.
 * @param window By default the one that is there already.
 */
export function coverPage(window = topmost): void {
  topmost = window;
  const shown = window ?? document.querySelector<HTMLElement>(".vekNativeSettings");
  watcher?.disconnect();
  for (const part of covered) uncover(part);
  if (!shown) return;

  const cover = () => {
    // What has been replaced meanwhile is nobody's any more.
    for (const part of covered) if (part.parentNode !== document.body) uncover(part);
    for (const part of document.querySelectorAll<HTMLElement>(
      "body > :not([inert], dialog.vekNative, .vekNativeToast)",
    )) {
      if (part === shown) continue;
      part.inert = true;
      covered.add(part);
    }
  };
  cover();
  watcher = new MutationObserver(cover);
  watcher.observe(document.body, { childList: true });
}
