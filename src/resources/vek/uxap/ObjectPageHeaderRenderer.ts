/*
 * Writes the title bar: navigation bar, picture, breadcrumbs, title with its marks, subtitle and
 * actions. The underscored methods also serve the renderer of the header content, which passes
 * `inContent` as true to get the second set of inner controls and ids. The ids and classes are a
 * contract with `ObjectPageHeader`, which finds the nodes by them after drawing and measures them.
 * Several parts are therefore written even when empty or hidden.
 */
import getMobileText from "vek/m/helpers/getText";
import type Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import pageOf from "./header/pageOf";
import type ObjectPageHeader from "./ObjectPageHeader";

const HEADER = "vekUxAPObjectPageHeader";
const LINE = `${HEADER}Identifier`;

/** The title may stand in the title bar and in the header content at once: each has its own controls and ids. */
const innerOf = (header: ObjectPageHeader, name: string, inContent?: boolean) =>
  header._getInternalAggregation(inContent ? `${name}Cont` : name);
/**
 * The part `title` ends in `-title` in the title bar and in `-title-content` in the header
 * content, so ids stay unique while both are drawn.
 */
const idOf = (header: ObjectPageHeader, part: string, inContent?: boolean) =>
  `${header.getId()}-${part}${inContent ? "-content" : ""}`;

const ObjectPageHeaderRenderer = {
  render(output: RenderManager, header: ObjectPageHeader): void {
    const forcesPicture = header.getIsObjectIconAlwaysVisible();
    const forcesText = header.getIsObjectTitleAlwaysVisible() || header.getIsObjectSubtitleAlwaysVisible();
    // One part that is always visible is enough to mark the whole line; the parts then carry
    // classes of their own.
    const isForced = forcesPicture || forcesText || header.getIsActionAreaAlwaysVisible();

    const design = header.getHeaderDesign();
    output.open("div", {
      root: header,
      class: [HEADER, `${HEADER}Design-${design}`, design === "Dark" && "vekContrast"],
    });
    if (header.getNavigationBar()) {
      output
        .open("div", { class: `${HEADER}Navigation` })
        .renderControl(header.getNavigationBar())
        .close("div");
    }
    output.open("div", { id: idOf(header, "identifierLine"), class: [LINE, isForced && `${LINE}Force`] });
    if (pageOf(header)?.getIsChildPage()) output.element("div", { class: "vekUxAPObjectChildPage" });
    if (header._hasPicture()) {
      const name = `${HEADER}ObjectImage`;
      output.open("span", {
        class: [`${name}Container`, `${name}-${header.getObjectImageShape()}`, forcesPicture && `${name}Force`],
      });
      output.open("span", { class: `${name}ContainerSub` });
      this._renderPicture(output, header, false);
      output.close("span").close("span");
    }
    output.open("span", { id: idOf(header, "identifierLineContainer"), class: `${LINE}Container` });
    this._renderObjectPageTitle(output, header, false);
    output.close("span");
    renderActions(output, header);
    output.close("div").close("div");
  },

  // Without a usable image, `image` is null and the placeholder shows, provided that the header
  // allows one. The same steps serve an image that failed to load.
  _renderPicture(output: RenderManager, header: ObjectPageHeader, inContent: boolean): void {
    const image = header._showsImage() ? innerOf(header, "_objectImage", inContent) : null;
    const render = () => {
      output.renderControl(image);
      // Written next to a working image as well, but with the hiding class.
      this._renderPlaceholder(output, header, !image && header.getShowPlaceholder(), inContent);
    };
    this._renderInProperContainer(render, image, output);
  },

  /** An icon gets the round or square field that an image is by itself. */
  _renderInProperContainer(render: () => void, image: Control | null, output: RenderManager): void {
    // Asks for the type of the control because `objectImageURI` may name an icon as well as an
    // image. Nothing is wrapped for null.
    if (image instanceof Icon) output.open("div", { class: `${HEADER}ObjectImage ${HEADER}Placeholder` });
    render();
    if (image instanceof Icon) output.close("div");
  },

  _renderPlaceholder(output: RenderManager, header: ObjectPageHeader, isVisible: boolean, inContent?: boolean): void {
    output.open("div", {
      class: [`${HEADER}Placeholder ${HEADER}ObjectImage`, !isVisible && "vekUxAPHidePlaceholder"],
    });
    if (header.getShowPlaceholder()) output.renderControl(innerOf(header, "_placeholder", inContent));
    output.close("div");
  },

  _renderObjectPageTitle(output: RenderManager, header: ObjectPageHeader, inContent?: boolean): void {
    const title = header.getObjectTitle();
    const hasState = header.getMarkLocked() || header.getMarkChanges();
    const hasMarkers = header.getShowMarkers() && (header.getMarkFavorite() || header.getMarkFlagged());
    const isFollowed = hasState || hasMarkers || header.getShowTitleSelector();
    // The last word keeps the marks from standing on a line of their own.
    const lastWordAt = title.lastIndexOf(" ") + 1;
    // Where the title divides between the wrapping part and the part that stays with the marks.
    // `Order 4711` splits at 6, so `4711` stays with them. A last word of one character, as in
    // `Plan B`, gives 0, and so does a title without a space: the whole title then stays with the
    // marks. Without marks nothing is split off.
    const split = !isFollowed ? title.length : title.length - lastWordAt === 1 ? 0 : lastWordAt;

    if (!inContent) {
      // Breadcrumbs belong to the title bar alone, and nothing is drawn for them without links.
      const trail = header._getInternalAggregation("_breadCrumbs");
      if (header.getBreadCrumbsLinks().length > 0) output.renderControl(trail);
    }
    output.open("h1", {
      id: idOf(header, "title", inContent),
      class: [
        `${LINE}Title`,
        header.getIsObjectTitleAlwaysVisible() && `${LINE}TitleForce`,
        inContent && `${LINE}TitleInContent`,
        header.getShowTitleSelector() && `${HEADER}TitleFollowArrow`,
      ],
    });
    const wrappable = { id: idOf(header, "innerTitle", inContent), class: `${HEADER}TitleTextWrappable` };
    // Written even when the split is 0 and the text empty, since the header looks this node up by
    // its id to compare it with the subtitle.
    output.element("span", wrappable, title.slice(0, split));
    if (isFollowed) {
      output.open("span", { class: [`${HEADER}NowrapMarkers`, hasState && `${HEADER}Marks`] });
      // Text goes through escaping here because it is written directly into the open span.
      output.writeEscaped(title.slice(split));
      if (header.getShowMarkers()) renderMarkers(output, header, inContent);
      renderButtons(output, header, inContent);
      output.close("span");
    }
    output.close("h1");
    const subtitle = header.getObjectSubtitle();
    const classes = [
      `${LINE}Description`,
      header.getIsObjectSubtitleAlwaysVisible() && subtitle && `${LINE}DescriptionForce`,
      inContent && `${LINE}SubTitleInContent`,
    ];
    // Written for an empty subtitle too: without this node `_adaptObjectPageHeaderIndentifierLine`
    // would stop before setting the width of the text.
    output.element("span", { id: idOf(header, "subtitle", inContent), class: classes }, subtitle);
  },
};

function renderMarkers(output: RenderManager, header: ObjectPageHeader, inContent?: boolean): void {
  const id = idOf(header, "markers-aria", inContent);
  const say = (isOn: boolean, key: string) => (isOn ? `${getMobileText(key)} ` : "");
  const description =
    say(header.getMarkFlagged(), "ARIA_FLAG_MARK_VALUE") + say(header.getMarkFavorite(), "ARIA_FAVORITE_MARK_VALUE");
  // The icons are described in a hidden text, first the flag, then the favourite. With neither
  // mark set there is no such node, and `aria-describedby` is left out instead of pointing
  // nowhere.
  if (description) output.element("span", { id, class: "vekUiHidden", "aria-hidden": false }, description);
  output.open("span", {
    id: idOf(header, "markers", inContent),
    class: "vekMObjStatusMarker",
    "aria-describedby": description ? id : null,
  });
  // Both icons are handed over whatever the marks say; `onBeforeRendering` of the header has
  // already set which are visible.
  output.renderControls(["_favIcon", "_flagIcon"].map((name) => innerOf(header, name, inContent))).close("span");
}

function renderButtons(output: RenderManager, header: ObjectPageHeader, inContent?: boolean): void {
  const render = (classes: string, name: string) =>
    output
      .open("span", { class: classes })
      .renderControl(innerOf(header, name, inContent))
      .close("span");
  // A lock takes precedence, so the mark for changes appears only on an object that is not locked.
  if (header.getMarkLocked()) render(`${HEADER}LockBtn vekUiSizeCompact`, "_lockIcon");
  else if (header.getMarkChanges()) render(`${HEADER}ChangesBtn vekUiSizeCompact`, "_changesIcon");
  if (header.getShowTitleSelector()) render(`${HEADER}TitleArrow`, "_titleArrowIcon");
}

function renderActions(output: RenderManager, header: ObjectPageHeader): void {
  output.open("span", {
    id: idOf(header, "actions"),
    class: [
      `${LINE}Actions`,
      header.getIsActionAreaAlwaysVisible() && `${LINE}ActionsForce`,
      header._getActionsPaddingStatus() && `${LINE}ActionsNoPadding`,
    ],
  });
  // Expanding by button is offered on desktops only, and only if there is header content to
  // expand.
  if (Device.system.desktop && pageOf(header)?._hasHeaderContent()) output.renderControl(header._oExpandButton);
  // The overflow button is drawn even if nothing overflows. Its class hides it, and
  // `_adaptActions` needs the drawn node to measure its width.
  output.renderControls(header.getActions()).renderControl(header._oOverflowButton);
  if (header.getSideContentButton()) {
    output.open("span", { class: `${HEADER}SideContentBtn` }).element("span", { class: `${HEADER}Separator` });
    output.renderControl(header.getSideContentButton()).close("span");
  }
  output.close("span");
}

export default ObjectPageHeaderRenderer;
