/*
 * Reads a query parameter and, for two of its values, loads seven font faces in one of two ways:
 * through style rules, or through the browser's font objects. Both ways wait for the whole set
 * before the page learns of any face. A failure while loading is logged and not passed on.
 */
import Device from "vek/ui/Device";
import "vek/ui/Global";
import log from "vek.util.log";
import measure from "vek.util.measure";

const FAMILY = "VekSans";

/** Weight, style and stretch, by the face's name. */
const FACES = {
  Regular: ["normal", "normal", "normal"],
  Italic: ["normal", "italic", "normal"],
  BoldItalic: ["bold", "italic", "normal"],
  Bold: ["bold", "normal", "normal"],
  Condensed: ["normal", "normal", "condensed"],
  CondensedBold: ["bold", "normal", "condensed"],
  Light: ["300", "normal", "normal"],
};

type Face = Record<"url" | "source" | "weight" | "style" | "stretch", string>;

/** Loads the house typeface when the URL asks for it. Its faces come into use together, so that text jumps once. */
async function loadWebFonts(): Promise<void> {
  const mode = new URLSearchParams(location.search).get("vek-ui-xx-webfonts");
  if (mode !== "true" && mode !== "ajax") return;
  measure.start("loadWebFonts", "Time to load Vek web fonts");
  const format = Device.browser.chrome ? "woff2" : "woff";
  // In Chrome, `CondensedBold` becomes `VekSans-CondensedBold.woff2` with weight bold and stretch
  // condensed.
  const faces = Object.entries(FACES).map(([name, [weight, style, stretch]]) => {
    const url = vek.ui.resource("vek.ui.core", `themes/base/fonts/${FAMILY}-${name}.${format}`);
    return { url, source: `url('${url}') format('${format}')`, weight, style, stretch };
  });
  try {
    await (mode === "ajax" ? addAsRules(faces) : addAsFontFaces(faces));
    measure.end("loadWebFonts");
  } catch (error) {
    log.error("The web fonts could not be loaded", error, "vek.ui.core.Core");
  }
}

async function addAsRules(faces: Face[]): Promise<void> {
  // The responses are not used here; the wait keeps the rules out of the page until the requests
  // are done.
  await Promise.all(faces.map(({ url }) => vek.util.loadResource({ url, async: true })));
  const rules = faces.map(
    ({ source, weight, style, stretch }) =>
      `@font-face {font-family: '${FAMILY}'; font-style: ${style}; font-weight: ${weight}; font-stretch: ${stretch}; src: ${source};}`,
  );
  document.head.append(
    Object.assign(document.createElement("style"), { type: "text/css", textContent: rules.join("") }),
  );
}

async function addAsFontFaces(faces: Face[]): Promise<void> {
  // `FontFace` takes weight, style and stretch from the record and ignores its other members. One
  // face that fails rejects the whole set, so none is added.
  const loaded = await Promise.all(faces.map((face) => new FontFace(FAMILY, face.source, face).load()));
  for (const face of loaded) document.fonts.add(face);
}

export default loadWebFonts;
