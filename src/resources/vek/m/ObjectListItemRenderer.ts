/*
 * Draws the inside of a list row on top of the base list item renderer: the intro, a top row with
 * icon, title and number, and a bottom row that pairs attributes with statuses. It also builds the
 * label of the row from the ids of the parts, so the ids written while drawing and those listed in
 * getAriaLabelledBy have to match. The item decides what is visible; the code here decides only
 * where it goes.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import dirOf from "./helpers/dirOf";
import ListItemBaseRenderer from "./ListItemBaseRenderer";
import type ObjectAttribute from "./ObjectAttribute";
import type ObjectListItem from "./ObjectListItem";
import type ObjectMarker from "./ObjectMarker";
import type ObjectStatus from "./ObjectStatus";

type Status = ObjectStatus | ObjectMarker[] | null | undefined;

const ObjectListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager): void {
    output.addClass("vekMObjLItem vekMObjLListModeDiv");
  },

  renderLIContent(output: RenderManager, item: ObjectListItem): void {
    if (item.getIntro()) {
      output.open("div", { id: `${item.getId()}-intro`, class: "vekMObjLIntro" });
      output.element("span", { dir: dirOf(item.getIntroTextDirection()) }, item.getIntro()).close("div");
    }
    renderTopRow(output, item);
    // Ends the floating of the boxes above, so that whatever follows starts below them.
    output.element("div", { style: { clear: "both" } });
    if (!item._hasBottomContent()) return;

    const markers = item._getVisibleMarkers();
    // All visible markers share the first slot, and none is reserved when there are no markers.
    // The two statuses keep their slots even when they are null or blank, so a second status does
    // not move up into the place of a missing first one.
    const statuses: Status[] = [
      ...(markers.length > 0 ? [markers] : []),
      item.getFirstStatus(),
      item.getSecondStatus(),
    ];
    output.open("div", { class: "vekMObjLBottomRow" });
    // Each attribute takes the next slot, and shift gives undefined once they run out. With
    // attributes A and B, markers and both statuses, the lines are A with the markers, B with the
    // first status, and the second status alone.
    for (const attribute of item._getVisibleAttributes())
      this.renderAttributeStatus(output, item, attribute, statuses.shift());
    for (const status of statuses) this.renderAttributeStatus(output, item, null, status);
    output.close("div");
  },

  renderAttributeStatus(
    output: RenderManager,
    _item: ObjectListItem,
    attribute: ObjectAttribute | null,
    status: Status,
  ): void {
    // Either side may be missing or blank, and a line with neither is not drawn.
    const hasAttribute = Boolean(attribute && !attribute._isEmpty());
    const hasMarkers = Array.isArray(status) && status.length > 0;
    const hasStatus = Array.isArray(status) ? hasMarkers : Boolean(status && !status._isEmpty());
    if (!hasAttribute && !hasStatus) return;
    // A side that stands alone takes the full width; with both present no width is set here.
    const style = { width: !(hasAttribute && hasStatus) && "100%" };
    output.open("div", { class: "vekMObjLAttrRow" });
    if (hasAttribute) {
      output.open("div", { class: ["vekMObjLAttrDiv", hasMarkers && "vekMObjAttrWithMarker"], style });
      output.renderControl(attribute).close("div");
    }
    if (status && hasStatus) {
      output.open("div", { class: ["vekMObjLStatusDiv", hasMarkers && "vekMObjStatusMarker"], style });
      // A slot holds one status or an array of markers, and flat turns both into a plain list.
      output.renderControls([status].flat()).close("div");
    }
    output.close("div");
  },

  /** An option's name must read as its visible text does, so there the content is the name. */
  getAccessibilityState(item: ObjectListItem): AriaState {
    // The first call runs the base method with this renderer as its this, so that it can reach the
    // overrides here. For an option it is asked again with the base renderer itself as this, which
    // leaves those overrides out.
    const state = ListItemBaseRenderer.getAccessibilityState.call(this, item);
    return state.role === "option" ? ListItemBaseRenderer.getAccessibilityState(item) : state;
  },

  // The order of the ids is the order in which the parts are read. A row "r1" with only a title
  // and a number begins with "r1-titleText r1-number"; parts without text and missing statuses add
  // nothing. The ending "-text" for markers is the id of a marker's inner control.
  getAriaLabelledBy(item: ObjectListItem): string {
    const parts = {
      intro: item.getIntro(),
      titleText: item.getTitle(),
      number: item.getNumber(),
      numberUnit: item.getNumberUnit(),
    };
    return [
      ...Object.entries(parts).flatMap(([suffix, text]) => (text ? `${item.getId()}-${suffix}` : [])),
      ...[...item.getAttributes(), item.getFirstStatus(), item.getSecondStatus()].flatMap((one) => one?.getId() ?? []),
      ...item.getMarkers().map((marker) => `${marker.getId()}-text`),
    ].join(" ");
  },
});

function renderTopRow(output: RenderManager, item: ObjectListItem): void {
  const id = item.getId();
  output.open("div", { class: "vekMObjLTopRow" });
  if (item.getIcon())
    output.open("div", { class: "vekMObjLIconDiv" }).renderControl(item._getImageControl()).close("div");

  const title = item._getTitleText().addStyleClass("vekMObjLTitle");
  // The title is brought up to date only here, at drawing time. The true keeps these changes from
  // asking for another drawing while one is under way.
  title.setProperty("textDirection", item.getTitleTextDirection(), true).setProperty("text", item.getTitle(), true);
  output.open("div", { class: "vekMObjLTitleDiv" }).renderControl(title).close("div");

  output.open("div", { class: "vekMObjLNumberDiv" });
  // The number is a string, so "0" is drawn and only an empty one is left out. The unit is drawn
  // only beside a number and takes the colour class of the same state.
  if (item.getNumber()) {
    const [state, dir] = [`vekMObjLNumberState${item.getNumberState()}`, dirOf(item.getNumberTextDirection())];
    output.element("div", { id: `${id}-number`, class: ["vekMObjLNumber", state], dir }, item.getNumber());
    if (item.getNumberUnit()) {
      output.write(" ");
      output.element("div", { id: `${id}-numberUnit`, class: ["vekMObjLNumberUnit", state] }, item.getNumberUnit());
    }
  }
  output.close("div").close("div");
}

export default ObjectListItemRenderer;
