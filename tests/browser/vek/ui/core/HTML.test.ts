import HTML from "vek/ui/core/HTML";
import sanitizer from "vek/ui/core/sanitizer";
import { expect, test } from "vitest";
import { draw, show } from "../../../show";

test.each([
  ['<p class="own" title="a&quot;b">One</p>', "p.own.added[title='a\"b']"],
  ['<span id="ownId">One</span>', "div.added:has(> #ownId)"],
  ["One <b>two</b>", "div.added:has(> b)"],
])("%s has one root, whose nodes outlive a drawing but not a new content", (content, selector) => {
  const preserved: unknown[] = [];
  const html = new HTML({ content, afterRendering: (event) => preserved.push(event.getParameter("isPreservedDOM")) });
  const root = show(html.addStyleClass("added")).getDomRef();
  html.rerender();
  expect(html.getDomRef()).toBe(root);
  expect(root?.matches(selector)).toBe(true);
  html.setContent("<i>New</i><script>1</script>").setSanitizeContent(true);
  draw();
  expect([html.getDomRef()?.innerHTML, preserved]).toEqual(["<i>New</i>", [false, true, false]]);
});

test.each([
  ['<b onclick="x()">a</b><script>x()</script> 1 < 2', "<b>a</b> 1 &lt; 2"],
  ['<a href=" java\tscript:x()" title="t">a</a>', '<a title="t">a</a>'],
  ['<a href="https://a.example/" target="a">a</a>', '<a href="https://a.example/" target="a" rel="noopener">a</a>'],
  ['<a target="_blank" rel="opener next">a</a>', '<a target="_blank" rel="next noopener">a</a>'],
  ['<b id="inner" class="vekMPopup big CodeMirror-fullscreen">a</b>', '<b class="big">a</b>'],
  [
    '<a href="#note">1</a><a href="#Orders-show">Orders</a><i id="note">n</i>',
    '<a>1</a><a href="#Orders-show">Orders</a><i>n</i>',
  ],
  ["<li>a<li>b</li> c<dd>d</dd>", "<ul><li>a</li><li>b</li></ul> c<dl><dd>d</dd></dl>"],
  ['<form action="/x"><input name="pin">Sign in</form><style>*{}</style>', "Sign in"],
  [
    '<p data-vek-ui="x" style="position:fixed;color:red;background:url(x)">a</p>',
    '<p style="color: red; background-color: initial;">a</p>',
  ],
  ['<svg><style><img src=x onerror="x()"></style></svg><iframe src="/"></iframe>', /^(<img src="x">)?$/],
])("sanitizes %s", (markup, expected) => {
  expect(sanitizer.sanitize(markup))[typeof expected === "string" ? "toBe" : "toMatch"](expected);
});

test("a policy can narrow the tags, but can't let a script in", () => {
  expect(sanitizer.sanitize("<h1><em>a</em></h1>", ["em"])).toBe("<em>a</em>");
  expect(sanitizer.sanitizeWithPolicy("<a>a</a>", () => ["href", "javascript:x()", "id", "b"])).toBe('<a id="b">a</a>');
});
