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

/** The ARIA landmarks of a page's areas: a role such as "Main", "Banner" or "None", and a label for each. */
const PageAccessibleLandmarkInfo = Object.assign(infoClass, {
  /** @returns Whether the page gives the area a role. */
  _writeLandmarkInfo(output: RenderManager, page: unknown, area: LandmarkArea): boolean {
    const info = (page as { getLandmarkInfo?(): PageAccessibleLandmarkInfo | null } | null)?.getLandmarkInfo?.();
    const role = info?.getProperty(`${area}Role`).toLowerCase();
    if (!info || !role || role === "none") return false;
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
