// Notes the open-source software that the framework carries, with its licences, for thirdparty/readme.html.
import { readdirSync, readFileSync } from "node:fs";
import { write } from "./output.js";

const FOLDER = "vek/ui/thirdparty";
const FONTS = "src/resources/vek/ui/core/themes/base/fonts";

const ASSETS = [
  { name: "Inter", homepage: "https://github.com/rsms/inter", license: "OFL-1.1", file: `${FONTS}/LICENSE-inter` },
  { name: "Tabler Icons", homepage: "https://tabler.io/icons", license: "MIT", file: `${FONTS}/LICENSE-icons` },
];

export function writeThirdPartyInfo() {
  const libs = [...packageNames().map(readPackage), ...ASSETS].map(({ name, homepage, license, file }) => {
    const copy = `${FOLDER}/licenses/${name.replace(/\W+/g, "-")}.txt`;
    // The mark tells the browser the encoding.
    write(`resources/${copy}`, `\uFEFF${readFileSync(file, "utf8")}`);
    const url = `https://spdx.org/licenses/${/[\w.-]+/.exec(license)[0]}.html`;
    return { displayName: name, homepage: homepage ?? url, license: { url, type: license, file: copy } };
  });
  write("resources/vek/ui/core/thirdparty.json", JSON.stringify({ libs }));
}

function packageNames() {
  const sources = readdirSync(`src/resources/${FOLDER}`, { recursive: true })
    .filter((file) => file.endsWith(".ts"))
    .map((file) => readFileSync(`src/resources/${FOLDER}/${file}`, "utf8"));
  const names = [...sources.join("\n").matchAll(/from "(?!vek\b)((?:@[\w-]+\/)?\w[\w.-]*)/g)].map(([, name]) => name);
  return [...new Set(names)].sort();
}

/** A package without a licence file says what it has to say in its package.json. */
function readPackage(name) {
  const folder = `node_modules/${name}`;
  const { homepage, license = "NOASSERTION" } = JSON.parse(readFileSync(`${folder}/package.json`, "utf8"));
  const file = readdirSync(folder).find((entry) => /^licen[cs]e/i.test(entry)) ?? "package.json";
  return { name, homepage, license, file: `${folder}/${file}` };
}
