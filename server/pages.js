// The few pages that the server draws by itself. They borrow the container's look.

export const escapeMarkup = (text) => String(text).replace(/[&<>"']/g, (mark) => `&#${mark.charCodeAt(0)};`);

/** Puts markup before everything else in a page that could run, but after its declarations of type and encoding. */
export function insertAtTop(page, markup) {
  const top = /^(?:\xEF\xBB\xBF|\uFEFF)?(?:\s|<!--.*?-->|<!doctype[^>]*>|<html\b[^>]*>|<head\b[^>]*>|<meta\b[^>]*>)*/is;
  return page.replace(top, (start) => start + markup);
}

/** `origin` is the app's, for a page that is served from elsewhere. */
export function cardPage(title, content, origin = "") {
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeMarkup(title)}</title>
<link rel="stylesheet" href="${origin}/container/styles/container.css">
<style>
  body { display: grid; place-items: center; min-block-size: 100dvh; margin: 0; background: var(--vekCanvas); }
  .vekNativeDialog { display: grid; gap: var(--vekSpaceS); box-shadow: var(--vekShadow1); }
  .vekNativeDialog h1 { font-size: var(--vekFontSizeHeading); }
  .vekNativeDialog p { color: var(--vekTextMuted); }
  .vekNativeDialog [role=alert] { padding: var(--vekSpaceS) var(--vekControlPad); border-radius: var(--vekRadius);
    background: var(--vekNegativeBg); color: var(--vekNegative); }
</style>
</head>
<body class="vekNative"><main class="vekNativeDialog"><h1>${escapeMarkup(title)}</h1>${content}</main></body>
</html>`;
}

export const messagePage = (title, message, origin) => cardPage(title, `<p>${escapeMarkup(message)}</p>`, origin);
