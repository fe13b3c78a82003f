/*
 * Defines a list row that keeps its data as properties and child controls and tells its renderer
 * which of them are worth drawing. Three of its properties, the marks, are mirrored by marker
 * controls in the markers aggregation, which the setters create and switch. A mark is seen only if
 * both it and showMarkers are on, and the two may be set in either order with the same result.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Picture } from "./helpers/ImageHelper";
import ListItemBase from "./ListItemBase";
import type ObjectAttribute from "./ObjectAttribute";
import ObjectMarker from "./ObjectMarker";
import Text from "./Text";

/** The markers that have a property of their own, with the ends of their ids. */
const MARKS = { Flagged: "flag", Favorite: "favorite", Locked: "lock" };
const DIRECTION = { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" } as const;

type Mark = keyof typeof MARKS;

interface ObjectListItem extends Declared<typeof ObjectListItem> {}

/** A row for a business object: its title and key figure, and below them its attributes and statuses. */
const ObjectListItem = defineClass("vek.m.ObjectListItem").extends(
  ListItemBase,
  {
    library: "vek.m",
    properties: {
      intro: { type: "string" },
      title: { type: "string" },
      number: { type: "string" },
      numberUnit: { type: "string" },
      numberState: { type: "vek.ui.core.ValueState", defaultValue: "None" },
      icon: { type: "vek.ui.core.URI" },
      iconDensityAware: { type: "boolean", defaultValue: true },
      markFavorite: { type: "boolean", defaultValue: false },
      markFlagged: { type: "boolean", defaultValue: false },
      markLocked: { type: "boolean", defaultValue: false },
      /** Whether the markers of the three properties above are shown. */
      showMarkers: { type: "boolean", defaultValue: false },
      introTextDirection: DIRECTION,
      titleTextDirection: DIRECTION,
      numberTextDirection: DIRECTION,
    },
    defaultAggregation: "attributes",
    aggregations: {
      attributes: { type: "vek.m.ObjectAttribute", singularName: "attribute" },
      firstStatus: { type: "vek.m.ObjectStatus", multiple: false },
      secondStatus: { type: "vek.m.ObjectStatus", multiple: false },
      markers: { type: "vek.m.ObjectMarker", singularName: "marker" },
    },
  },
  {
    setMarkFavorite: markSetter("Favorite"),
    setMarkFlagged: markSetter("Flagged"),
    setMarkLocked: markSetter("Locked"),

    // Catches up on marks that were set while markers were hidden. Markers of other types, and
    // those whose mark is off, keep the visibility they have.
    setShowMarkers<This>(this: This, show?: boolean | null): This {
      const item = (this as ObjectListItem).setProperty("showMarkers", show);
      for (const marker of item.getMarkers()) {
        const type = marker.getType();
        // The type has to be a key of MARKS before it can name a property: "Flagged" leads to
        // markFlagged, but a type outside the table has no such property to read.
        if (type && type in MARKS && item.getProperty(`mark${type}`)) marker.setVisible(item.getShowMarkers());
      }
      return this;
    },

    _getVisibleAttributes(): ObjectAttribute[] {
      return this.getAttributes().filter((attribute) => attribute.getVisible() && !attribute._isEmpty());
    },

    _getVisibleMarkers(): ObjectMarker[] {
      // A marker without a type draws nothing, so it must not claim a place in the bottom row
      // either.
      return this.getMarkers().filter((marker) => marker.getVisible() && marker.getType());
    },

    // Has to agree with what the renderer would draw, since the whole bottom row is left out when
    // this is false. Blank statuses, blank attributes and hidden markers do not count.
    _hasBottomContent(): boolean {
      const hasStatus = [this.getFirstStatus(), this.getSecondStatus()].some((status) => status && !status._isEmpty());
      return hasStatus || this._getVisibleAttributes().length + this._getVisibleMarkers().length > 0;
    },

    _getTitleText(): Text {
      // The renderer names this id in the row's label, so the ending "titleText" must stay the
      // same in both places.
      return this._getControl("Title", () => new Text(`${this.getId()}-titleText`, { maxLines: 2 }));
    },

    _getImageControl(): Picture {
      const settings = { src: this.getIcon(), densityAware: this.getIconDensityAware() };
      return this._getPicture("img", settings, ["vekMObjLIcon"]);
    },
  },
);

/**
 * Builds the setter for one mark. It is a function declaration so that the class definition above
 * can already call it. With showMarkers off, setMarkFlagged(true) adds a hidden marker whose id
 * ends in "-flag", and a later setShowMarkers(true) reveals it.
 */
function markSetter(type: Mark) {
  return function <This>(this: This, marked?: boolean | null): This {
    const item = (this as ObjectListItem).setProperty(`mark${type}`, marked);
    const visible = Boolean(marked) && item.getShowMarkers();
    const marker = item.getMarkers().find((one) => one.getType() === type);
    // An existing marker of the type is reused, since a second one would repeat the id. A new one
    // goes to the front, even when the mark is off and it starts hidden.
    if (marker) marker.setVisible(visible);
    else item.insertMarker(new ObjectMarker(`${item.getId()}-${MARKS[type]}`, { type, visible })._asOwnPart(), 0);
    return this;
  };
}

declare global {
  interface VekTypes {
    "vek.m.ObjectListItem": ObjectListItem;
  }
}

export default ObjectListItem;
