// The framework's layers. A module takes values only from its own layer and from those below.
import { CORE_LIBRARY, libraryOf } from "./libraries.js";

const SETTINGS =
  /^vek\.util\.(ResourceBundle|mobile|resources)$|^vek\/ui\/core\/(Configuration|Locale|LocaleData|boot\/readSettings|(cldr|date|format)\/.*|message\/Message(Parser|Processor)?)$/;
const APPLICATIONS = /^vek\/(brelm|chart|gantt|ovp|rules|suite|ui\/(comp|dt|generic|rta|test))\//;

const LAYERS = ["utilities", "classes", "settings", "models", "core", "control libraries", "application libraries"];

function layerOf(name) {
  if (SETTINGS.test(name)) return "settings";
  if (/^vek\.util\.|^vek\/ui\/(Device|Global|device|loader|thirdparty|util)(\/|$)/.test(name)) return "utilities";
  if (name.startsWith("vek/ui/base/")) return "classes";
  if (name.startsWith("vek/ui/model/")) return "models";
  if (APPLICATIONS.test(name)) return "application libraries";
  return libraryOf(name) === CORE_LIBRARY ? "core" : "control libraries";
}

/** Throws for imports that point upwards. Imports of types alone aren't among a module's `imports`. */
export function checkLayers(modules) {
  const layers = new Map([...modules.keys()].map((name) => [name, layerOf(name)]));
  const rankOf = (name) => LAYERS.indexOf(layers.get(name));
  const describe = (name) => `${modules.get(name).file} (${layers.get(name)})`;
  const faults = [...modules.values()].flatMap(({ name, imports }) =>
    imports
      .filter(({ target }) => rankOf(target) > rankOf(name))
      .map(({ target }) => `  ${describe(name)} imports ${describe(target)}`),
  );
  if (faults.length) throw new Error(`A layer imports only from those below it:\n${faults.join("\n")}`);
}
