// The page of all controls. Each file in the folder families lists the samples of some controls.
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import Core from "vek/ui/core/Core";

export interface Sample {
  title: string;
  controls: Control[];
  /**
   * "row": side by side in a card (the default); "column": stacked in a card; "edge": stacked, without padding; "bare":
   * on the page itself.
   */
  layout?: "row" | "column" | "edge" | "bare";
  /** For controls that fill their container, such as "30rem". */
  height?: string;
}

const CHOICES = {
  "vek-ui-theme": { Light: "vek_solvene", Dark: "vek_glassmere", Contrast: "vek_hcb" },
  size: { Cozy: "Cozy", Compact: "Compact" },
  "vek-ui-rtl": { LTR: "false", RTL: "true" },
};

/** Shows the family that the address names; the root element says "ready" once all of it is drawn. */
export function showGallery(families: Record<string, () => Promise<{ default: () => Sample[] }>>): void {
  const query = new URLSearchParams(location.search);
  const names = Object.keys(families);
  const family = query.get("family") ?? names[0];
  document.documentElement.classList.add(`vekUiSize${query.get("size") ?? "Cozy"}`);

  Core.attachInit(async () => {
    const choices = { family: Object.fromEntries(names.map((name) => [name, name])), ...CHOICES };
    if (!query.has("bare")) drawNavigation(choices, query);
    const main = append(document.body, "main");
    append(main, "h1").textContent = family;
    const { default: samples } = await families[family]();
    // The family has brought its libraries along, and these their style sheets.
    while (!Core.isThemeApplied()) await new Promise(requestAnimationFrame);
    for (const { title, controls, layout = "row", height = "" } of samples()) {
      append(main, "h2").textContent = title;
      append(main, "p").textContent = classesOf(controls);
      const card = append(main, "div");
      card.className = `card ${layout}`;
      card.style.height = height;
      for (const control of controls) control.placeAt(append(card, "div"));
    }
    Core.applyChanges();
    document.documentElement.dataset.gallery = "ready";
  });
}

/** The classes of the controls and of what an app has put into them, by library: "vek.m: Button, Text". */
function classesOf(controls: Control[]): string {
  const given = (object: ManagedObject): ManagedObject[] => {
    const isPublic = (child: ManagedObject) => object.getMetadata().hasAggregation(child.sParentAggregationName ?? "");
    return [object, ...object.findAggregatedObjects(false, isPublic).flatMap(given)];
  };
  const packages = new Map<string, Set<string>>();
  for (const object of controls.flatMap(given)) {
    const [, where, name] = /^(vek\..*)\.(?!CustomData)([A-Z]\w*)$/.exec(object.getMetadata().getName()) ?? [];
    if (name) packages.set(where, (packages.get(where) ?? new Set<string>()).add(name));
  }
  return [...packages].map(([where, names]) => `${where}: ${[...names].join(", ")}`).join(" · ");
}

function drawNavigation(choices: Record<string, Record<string, string>>, query: URLSearchParams): void {
  const navigation = append(document.body, "nav");
  navigation.ariaLabel = "Gallery";
  for (const [parameter, values] of Object.entries(choices)) {
    const group = append(navigation, "p");
    for (const [text, value] of Object.entries(values)) {
      const link = append(group, "a");
      link.textContent = text;
      link.href = `?${new URLSearchParams({ ...Object.fromEntries(query), [parameter]: value })}`;
      if (value === (query.get(parameter) ?? Object.values(values)[0])) link.ariaCurrent = "true";
    }
  }
}

function append<Tag extends keyof HTMLElementTagNameMap>(parent: Element, tag: Tag): HTMLElementTagNameMap[Tag] {
  return parent.appendChild(document.createElement(tag));
}
