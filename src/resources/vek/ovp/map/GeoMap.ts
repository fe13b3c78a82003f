import "./Spots";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import printing from "vek/ui/core/printing";
import d3 from "vek/ui/thirdparty/d3-geo";
import type { ControlEvent } from "vek.util.events";
import outlines, { type Atlas } from "./outlines";
import type Spot from "./Spot";
import type Spots from "./Spots";
import viewport, { type Focus, type ProjectionName } from "./viewport";

export interface MapConfiguration {
  /** "Mercator", the default, or "EqualEarth". */
  projection?: ProjectionName;
}

interface GeoMap extends Declared<typeof GeoMap> {
  _oFocus: Focus;
  /** Whether its place has ever come near to what the user sees. */
  _bIsNear: boolean;
}

let atlas: Atlas | undefined;

/**
 * The coasts are larger than all else on a page of cards, so they come after it. What is lost on the way is asked for again
 * with the next drawing.
 */
async function loadAtlas(): Promise<void> {
  const [found] = await vek.ui.requireAsync<[Atlas?]>("vek/ui/thirdparty/world-atlas").catch((): [] => []);
  atlas ??= found;
}

/** Spots on the outlines of the world's countries. */
const GeoMap = defineClass("vek.ovp.map.GeoMap").extends(
  Control,
  {
    library: "vek.ovp.map",
    properties: { mapConfiguration: { type: "object" } },
    defaultAggregation: "vos",
    aggregations: { vos: { type: "vek.ovp.map.Spots", singularName: "vo" } },
  },
  {
    init(): void {
      this._oFocus = { places: [] };
      this._bIsNear = false;
    },

    /** @param level 5 shows about 500 km. Without a level, the view is as wide as it takes to show all places. */
    zoomToGeoPosition(longitudes: number[], latitudes: number[], level?: number): void {
      this._oFocus = {
        places: longitudes.map((longitude, index) => ({ longitude, latitude: latitudes[index] })),
        level,
      };
      this.invalidate();
    },

    _getSpots(): Spot[] {
      return this.getVos().flatMap((spots) => spots.getItems().filter((spot) => spot._getPlace()));
    },

    /**
     * The coasts take as long as several cards, so a map is laid out only once the user comes near. The observer of its size
     * reports at once, and so brings about the first layout too.
     */
    onAfterRendering(): void {
      const root = this.getDomRef();
      const drawing = this.lifetime.renew("drawing");
      drawing.own(printing.join(() => this._layOut()));
      if (!root) return;
      const isDrawn = () => this.getDomRef("land")?.hasAttribute("d");
      // The screen goes on behind the print preview.
      const fit = () => (printing.isOnPaper && isDrawn()) || this._layOut();
      const sizes = drawing.own(new ResizeObserver(fit));
      if (!atlas) void loadAtlas().then(() => drawing.hasEnded || !this._bIsNear || fit());
      const look = (sights: IntersectionObserverEntry[]) => {
        if (this._bIsNear || !sights.some(({ isIntersecting }) => isIntersecting)) return;
        this._bIsNear = true;
        sizes.observe(root);
      };
      const sight = drawing.own(new IntersectionObserver(look, { scrollMargin: "200px" }));
      (this._bIsNear ? sizes : sight).observe(root);
    },

    _layOut(): void {
      const { clientWidth: width = 0, clientHeight: height = 0 } = this.getDomRef() ?? {};
      if (!width || !height) return;
      const configuration = this.getMapConfiguration() as MapConfiguration | null;
      const projection = viewport(this._oFocus, width, height, configuration?.projection);
      const land = atlas && d3.geoPath(projection).digits(1)(outlines(atlas, projection, width, height));
      this.getDomRef("land")?.setAttribute("d", land ?? "");

      const marks = this._getSpots().flatMap((spot) => {
        const [node, place] = [spot.getDomRef(), spot._getPlace()];
        const [x, y] = (place && projection([place.longitude, place.latitude])) ?? [];
        node?.setAttribute("transform", `translate(${x} ${y})`);
        return node ?? [];
      });
      placeLabels(marks, this.getDomRef()?.getBoundingClientRect() as DOMRect);
    },

    ontap(event: ControlEvent): void {
      this._press(event);
    },

    onvekselect(event: ControlEvent): void {
      if (this._press(event)) event.preventDefault();
    },

    _press(event: ControlEvent): boolean {
      const spot = this._getSpots().find((candidate) => candidate.getDomRef()?.contains(event.target));
      if (!spot) return false;
      event.setMarked();
      (spot.getParent() as Spots).firePress({ spot });
      return true;
    },
  },
);

type Box = Pick<DOMRect, "left" | "right" | "top" | "bottom">;

/** A label stands after its spot, or else before it. One that has room on neither side is left out. */
function placeLabels(marks: Element[], area: Box): void {
  const put = (label: Element | null, side: string) => {
    label?.setAttribute("class", `vekOvpMapLabel vekOvpMapLabel${side}`);
    label?.setAttribute("x", side === "Before" ? "-12" : "12");
  };
  const labels = marks.map((mark) => mark.querySelector("text"));
  for (const label of labels) put(label, "After");
  // All are measured before one moves: whoever measures after a change has the page laid out anew.
  const boxOf = (node: Element | null) => node?.getBoundingClientRect() as DOMRect;
  const spots = marks.map((mark) => boxOf(mark.querySelector(".vekOvpMapSpot")));
  const boxes = labels.map(boxOf);

  const taken: Box[] = [...spots];
  const isFree = (box: Box) =>
    box.left >= area.left &&
    box.right <= area.right &&
    !taken.some(({ left, right, top, bottom }) => {
      return box.left < right && left < box.right && box.top < bottom && top < box.bottom;
    });
  for (const [index, label] of labels.entries()) {
    if (!label) continue;
    const after = boxes[index];
    const { left, right } = spots[index];
    const before = {
      top: after.top,
      bottom: after.bottom,
      left: left + right - after.right,
      right: left + right - after.left,
    };
    const box = [after, before].find(isFree);
    if (box) taken.push(box);
    if (box !== after) put(label, box ? "Before" : "");
  }
}

declare global {
  interface VekTypes {
    "vek.ovp.map.GeoMap": GeoMap;
  }
}

export default GeoMap;
