// Where the framework does not lie beside this page, it is taken from the page that opened or embeds it.
if (!window.vek) {
  const source = (window.opener ?? window.parent).document.getElementById("vek-ui-bootstrap")?.src;
  const tag = document.getElementById("vek-ui-bootstrap");
  if (source && source !== tag.src) {
    const script = document.createElement("script");
    for (const { name, value } of tag.attributes) script.setAttribute(name, name === "src" ? source : value);
    tag.replaceWith(script);
  }
}
