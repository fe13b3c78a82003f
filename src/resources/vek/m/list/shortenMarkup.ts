/**
 * Cuts the text of clean markup at the last blank within the length, and keeps its tags.
 * @returns Null if the text is short enough as it is.
 */
export default function shortenMarkup(markup: string, length: number): string | null {
  const template = document.createElement("template");
  template.innerHTML = markup;
  const text = template.content.textContent ?? "";
  if (text.length <= length) return null;

  const start = text.slice(0, length).replace(/[\ud800-\udbff]$/, ""); // half of a character
  const blank = start.lastIndexOf(" ");
  let left = blank > 0 ? blank : start.length;
  const lateBreaks: Element[] = [];
  const walker = document.createTreeWalker(template.content);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (node instanceof Text) {
      node.data = node.data.slice(0, left);
      left -= node.length;
    } else if (left === 0 && node.nodeName === "BR") {
      lateBreaks.push(node as Element);
    }
  }
  for (const lineBreak of lateBreaks) lineBreak.remove();
  return template.innerHTML;
}
