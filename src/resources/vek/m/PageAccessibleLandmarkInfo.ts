import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type RenderManager from "vek/ui/core/RenderManager";

export type LandmarkArea = "root" | "header" | "subHeader" | "content" | "footer";

interface PageAccessibleLandmarkInfo extends Declared<typeof infoClass> {}

const infoClass = defineClass("vek.m.PageAccessibleLandmarkInfo").extends(Element, {
  library: "vek.m",
  properties: {
    rootRole: { type: "string", defaultValue: "Region" },
    rootLabel: { type: "string" },
    headerRole: { type: "string", defaultValue: "None" },
    headerLabel: { type: "string" },
    subHeaderRole: { type: "string", defaultValue: "None" },
    subHeaderLabel: { type: "string" },
    contentRole: { type: "string", defaultValue: "Main" },
    contentLabel: { type: "string" },
    footerRole: { type: "string", defaultValue: "None" },
    footerLabel: { type: "string" },
  },
});

const BESIDE_MAIN: { [area in LandmarkArea]?: string } = { header: "banner", footer: "contentinfo" };

/** The ARIA landmarks of a page's areas: a role such as "Main", "Banner" or "None", and a label for each. */
const PageAccessibleLandmarkInfo = Object.assign(infoClass, {
  /** @returns Whether the page gives the area a role. */
  _writeLandmarkInfo(output: RenderManager, page: unknown, area: LandmarkArea): boolean {
    const info = (page as { getLandmarkInfo?(): PageAccessibleLandmarkInfo | null } | null)?.getLandmarkInfo?.();
    const roleOf = (name: string) => info?.getProperty(`${name}Role`).toLowerCase().replace("none", "");
    // Text above and below the main landmark of a window would stand outside all of them.
    const isBeside = !roleOf("root") && roleOf("content") === "main";
    const role = roleOf(area) || (isBeside && BESIDE_MAIN[area]);
    if (!info || !role) return false;
    output.writeAccessibilityState({ role, label: info.getProperty(`${area}Label`) });
    return true;
  },
});

declare global {
  interface VekTypes {
    "vek.m.PageAccessibleLandmarkInfo": PageAccessibleLandmarkInfo;
  }
}

export default PageAccessibleLandmarkInfo;
