// Notes the open-source software that the framework and the client carry, with its licences, for thirdparty/readme.html.
import { readdirSync, readFileSync } from "node:fs";
import { filesIn } from "./files.js";
import { write } from "./output.js";

const FOLDER = "vek/ui/thirdparty";
const LICENSES = "tools/licenses";
const FONTS = "src/resources/vek/ui/core/themes/base/fonts";

/** What ships without being imported, and what a package does not say about itself. */
const KNOWN = [
  { name: "antlr3", homepage: "https://www.antlr3.org", license: "BSD-3-Clause", file: `${LICENSES}/antlr3.txt` },
  { name: "Unicode CLDR", homepage: "https://cldr.unicode.org", license: "Unicode-3.0", file: `${LICENSES}/cldr.txt` },
  {
    name: "ZXing-C++",
    homepage: "https://github.com/zxing-cpp/zxing-cpp",
    license: "Apache-2.0",
    file: `${LICENSES}/zxing-cpp.txt`,
  },
  { name: "Inter", homepage: "https://github.com/rsms/inter", license: "OFL-1.1", file: `${FONTS}/LICENSE-inter` },
  { name: "Tabler Icons", homepage: "https://tabler.io/icons", license: "MIT", file: `${FONTS}/LICENSE-icons` },
];

export function writeThirdPartyInfo() {
  const packages = [...packageNames()].filter((name) => !KNOWN.some((known) => known.name === name));
  const entries = [...packages.map(readPackage), ...KNOWN].sort((a, b) => a.name.localeCompare(b.name, "en"));
  const libs = entries.map(({ name, homepage, license, file }) => {
    const copy = `${FOLDER}/licenses/${name.replace(/\W+/g, "-")}.txt`;
    // The mark tells the browser the encoding.
    write(`resources/${copy}`, `\uFEFF${readFileSync(file, "utf8")}`);
    const url = `https://spdx.org/licenses/${/[\w.-]+/.exec(license)[0]}.html`;
    return { displayName: name, homepage, license: { url, type: license, file: copy } };
  });
  write("resources/vek/ui/core/thirdparty.json", JSON.stringify({ libs }));
}

/** The packages that the sources import, and those that these need to run. */
function packageNames() {
  const sources = filesIn("src")
    .filter((file) => file.endsWith(".ts"))
    .map((file) => readFileSync(`src/${file}`, "utf8"))
    .join("\n");
  const isImported = (name) => sources.includes(`from "${name}"`) || sources.includes(`from "${name}/`);
  const names = new Set(Object.keys(describe(".").devDependencies).filter(isImported));
  for (const name of names) {
    const needed = Object.keys(describe(`node_modules/${name}`).dependencies ?? {});
    for (const other of needed) if (!other.startsWith("@types/")) names.add(other);
  }
  return names;
}

const describe = (folder) => JSON.parse(readFileSync(`${folder}/package.json`, "utf8"));

/** A package without a licence file says what it has to say in its package.json. */
function readPackage(name) {
  const folder = `node_modules/${name}`;
  const { homepage = `https://www.npmjs.com/package/${name}`, license = "NOASSERTION" } = describe(folder);
  const file = readdirSync(folder).find((entry) => /^licen[cs]e/i.test(entry)) ?? "package.json";
  return { name, homepage, license, file: `${folder}/${file}` };
}
