// Writes dist/types: the declarations of the framework's modules, for apps outside this repository.
import { exec } from "node:child_process";
import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { pathToFileURL } from "node:url";
import { promisify } from "node:util";
import { filesIn } from "./files.js";

const TYPES = "dist/types";

/** What an app's tsconfig.json extends. */
const SETTINGS = {
  compilerOptions: {
    noEmit: true,
    strict: true,
    target: "es2022",
    lib: ["es2023", "dom", "dom.iterable"],
    module: "esnext",
    moduleResolution: "bundler",
    verbatimModuleSyntax: true,
    skipLibCheck: true,
    types: [],
    paths: { "vek*": ["./vek*"] },
  },
  files: ["./index.d.ts"],
};

export async function writeDeclarations() {
  rmSync(TYPES, { recursive: true, force: true });
  await declare("tsconfig.declarations.json");
  const modules = filesIn(TYPES).map((file) => file.slice(0, -".d.ts".length));
  // Each module adds its own names to the global interfaces, so all must be known whichever an app imports.
  const imports = modules.map((name) => `import "./${name}";`);
  const framework = [...imports, globalNames(modules)];
  const writeIndex = (parts) => writeFileSync(`${TYPES}/index.d.ts`, parts.join("\n"));
  writeIndex(framework);
  // Its plugins use the framework as any app does.
  await declare("tsconfig.client-declarations.json");
  writeIndex([...clientModules().map((name) => `import "./${name}";`), ...framework]);
  writeFileSync(`${TYPES}/tsconfig.json`, JSON.stringify(SETTINGS, null, 2));
}

/** The type check finds all other faults. Several threads would do much of the work once each. */
async function declare(project) {
  await promisify(exec)(`npx tsc --noCheck --singleThreaded --project ${project}`).catch(({ stdout }) => {
    throw new Error(`A type in a module's interface must be exported:\n${stdout}`);
  });
}

/** Those that publish what apps find in the client, such as `vek.Logon`. */
function clientModules() {
  const publishes = (file) => /interface Vek |var container:/.test(readFileSync(`${TYPES}/${file}`, "utf8"));
  const files = filesIn(`${TYPES}/client`).map((file) => `client/${file}`);
  return files.filter(publishes).map((file) => file.slice(0, -".d.ts".length));
}

/** Declares the dotted names, such as `vek.m.Button`: the classes, and the members of libraries. */
function globalNames(modules) {
  const isNamed = (name) => /^vek(\/[a-z]\w*)+\/([A-Z]\w*|library)$/.test(name);
  const hasValue = (name) => readFileSync(`${TYPES}/${name}.d.ts`, "utf8").includes("export default");
  const root = {};
  for (const name of modules.filter(isNamed).filter(hasValue)) {
    const steps = name.split("/");
    const last = steps.pop();
    const namespace = steps.reduce((outer, step) => Object.assign(outer, { [step]: outer[step] ?? {} })[step], root);
    namespace[last] = `typeof import("./${name}").default`;
  }
  const { ui, ...others } = root.vek;
  return `declare global {\ninterface Vek ${typeOf(others)}\ninterface VekUi ${typeOf(ui)}\n}\n`;
}

function typeOf(entry) {
  if (typeof entry === "string") return entry;
  const { library, ...members } = entry;
  const lines = Object.entries(members).map(([name, member]) => `${name}: ${typeOf(member)};\n`);
  return `${library ? `${library} & ` : ""}{\n${lines.join("")}}`;
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) await writeDeclarations();
