/** In a minified sheet, which has no comments. Rules with others inside stay as they are. */
const HOVER_RULE = /([^{};]*:hover[^{};]*)(\{[^{}]*\})/g;
const PARENTHESES = /\([^()]*\)/g;

/**
 * What a finger has touched counts as hovered until the next touch, and would look as if it were chosen. So rules for
 * `:hover` are for screens with a pointer that hovers. Within parentheses, as in `:not(:hover)`, it may show what is needed.
 */
export function hoverForPointers(/** @type {string} */ css) {
  return css.replace(HOVER_RULE, (_, list, block) => {
    const selectors = splitSelectors(list);
    const hovered = selectors.filter(isHovered);
    const others = selectors.filter((selector) => !isHovered(selector));
    const forPointers = hovered.length ? `@media (hover:hover){${hovered}${block}}` : "";
    return forPointers + (others.length ? others + block : "");
  });
}

const isHovered = (/** @type {string} */ selector) => withoutParentheses(selector).includes(":hover");

function splitSelectors(/** @type {string} */ list) {
  let end = -1;
  return withoutParentheses(list)
    .split(",")
    .map(({ length }) => {
      const start = end + 1;
      end = start + length;
      return list.slice(start, end);
    });
}

/** Everything else keeps its place. */
function withoutParentheses(/** @type {string} */ text) {
  const shorter = text.replace(PARENTHESES, ({ length }) => "_".repeat(length));
  return shorter === text ? text : withoutParentheses(shorter);
}
