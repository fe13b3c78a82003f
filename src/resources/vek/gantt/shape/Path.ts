import defineClass, { type Declared } from "vek/ui/base/defineClass";
import log from "vek.util.log";
import type { Datum } from "../drawingRecords";
import getText from "../getText";
import attribute, { type Row } from "./attribute";
import Shape from "./Shape";

interface Path extends Declared<typeof Path> {}

/** Any outline; without one of its own, a wave. */
const Path = defineClass("vek.gantt.shape.Path").extends(
  Shape,
  {
    library: "vek.gantt",
    properties: {
      tag: { type: "string", defaultValue: "path" },
      isClosed: { type: "boolean", defaultValue: false },
      fill: { type: "string", defaultValue: "none" },
      stroke: { type: "string", defaultValue: "var(--vekTextMuted)" },
      strokeWidth: { type: "float", defaultValue: 1 },
      d: { type: "string" },
    },
  },
  {
    getIsClosed: attribute.plain<boolean>("isClosed"),

    init() {
      this.setAriaLabel(getText("ARIA_PATH"));
    },

    getD(datum?: Datum | null, row?: Row): string | undefined {
      return this._checkPath("Path", datum, () => {
        const [x, y] = this._getCenter(datum, row);
        const half = this.getIsDuration(datum, row) ? (this._getCenter(datum, row, true)[0] - x) / 2 : this._scale(7.5);
        return `M ${x} ${y} c 0,${-half} ${half},${-half} ${half},0 c 0,${half} ${half},${half} ${half},0`;
      });
    },

    /** Whether the path is free of what a missing value leaves in a text. */
    isValid(path?: string | null): boolean {
      return Boolean(path) && !/NaN|undefined|null/.test(String(path));
    },

    /** The configured path, or else the computed one. One that is not valid is logged and not drawn. */
    _checkPath(
      shapeName: string,
      datum: Datum | null | undefined,
      compute: () => string | undefined,
    ): string | undefined {
      const path = this._isConfigured("d") ? this._configFirst<string>("d", datum) : compute();
      if (this.isValid(path)) return path;
      log.warning(`${shapeName} shape generated invalid d: ${path} from the given data: ${datum}`);
      return undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.shape.Path": Path;
  }
}

export default Path;
