/** What these hold or show isn't all in their markup, and a drawing starts it anew. Or their text isn't read as others are. */
const WITH_STATE =
  /<(?:audio|canvas|details|dialog|embed|iframe|input|listing|noscript|object|pre|script|select|style|template|textarea|video)\b/i;
/** What only a parser reads rightly. */
const UNREADABLE = /[\r\0]|&(?!(?:amp|lt|gt|quot|nbsp|#39);)/;
const CHARACTERS: Record<string, string> = {
  "&amp;": "&",
  "&lt;": "<",
  "&gt;": ">",
  "&quot;": '"',
  "&#39;": "'",
  "&nbsp;": "\u00a0",
};

/**
 * Gives the drawn node the texts of its new markup, if that differs in nothing else. So the nodes stay, with all that they
 * have in the browser: a selection, a running scroll, a press.
 * @returns False if the node has to be replaced. Then nothing has changed.
 */
export default function patchTexts(root: Element, markup: string): boolean {
  const old = root.outerHTML;
  const nodes = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const changes: [node: Text, text: string][] = [];
  let [oldStart, start] = [0, 0];
  while (start < markup.length) {
    const textStart = markup.indexOf(">", start) + 1;
    const tag = markup.slice(start, textStart).replaceAll("&#39;", "'");
    if (!tag || !old.startsWith(tag, oldStart)) return false;
    const [oldText, text] = [textAt(old, oldStart + tag.length), textAt(markup, textStart)];
    oldStart += tag.length + oldText.length;
    start = textStart + text.length;
    if (!oldText && !text) continue;
    const node = nodes.nextNode() as Text | null;
    // A sign of the markup within an attribute or a comment has led astray, or a script has parted the text.
    if (!node || node.data !== read(oldText)) return false;
    const newText = text === oldText ? node.data : read(text);
    if (newText === node.data) continue;
    // Where there was no text there may be no place for one, as among table rows.
    if (!newText?.trim() || !node.data.trim()) return false;
    changes.push([node, newText]);
  }
  // Asked last, since most markup differs soon, and may be long.
  if (oldStart !== old.length || WITH_STATE.test(markup)) return false;
  for (const [node, text] of changes) node.data = text;
  return true;
}

function textAt(markup: string, start: number): string {
  const end = markup.indexOf("<", start);
  return markup.slice(start, end < 0 ? undefined : end);
}

function read(text: string): string | undefined {
  if (!text.includes("&") && !UNREADABLE.test(text)) return text;
  return UNREADABLE.test(text) ? undefined : text.replace(/&[^;]+;/g, (entity) => CHARACTERS[entity]);
}
