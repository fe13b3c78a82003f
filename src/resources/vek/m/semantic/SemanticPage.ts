/*
 * Wraps an inner Page and feeds it: properties are copied over, content and header content are
 * forwarded, while sub header and footer content are looked up on this control when the inner
 * controls ask. Subclasses change the footer by overriding _getActions or _getFooterContent.
 * Whether the footer shows is settled anew before each rendering.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import forwardAggregation from "vek/ui/core/util/forwardAggregation";
import OverflowToolbar from "../OverflowToolbar";
import Page from "../Page";
import ToolbarSpacer from "../ToolbarSpacer";
import type SemanticButton from "./SemanticButton";

interface SemanticPage extends Declared<typeof SemanticPage> {
  _oPage: Page;
  _oFooter: OverflowToolbar;
  /**
   * Pushes the actions to the end of the footer; it is always there, so it doesn't count as
   * content.
   */
  _oSpacer: ToolbarSpacer;
}

/**
 * Each name must also be a property of Page, since setProperty looks up the inner page's setter by
 * it.
 */
const PAGE_PROPERTIES = {
  title: { type: "string" },
  titleLevel: { type: "vek.ui.core.TitleLevel", defaultValue: "Auto" },
  showNavButton: { type: "boolean", defaultValue: false },
  showFooter: { type: "boolean", defaultValue: true },
  enableScrolling: { type: "boolean", defaultValue: true },
} as const;

/** A page that puts its actions in their places by what they mean. They stay its own children; its footer shows them. */
const SemanticPage = defineClass("vek.m.semantic.SemanticPage").extends(
  Control,
  {
    library: "vek.m",
    designTime: true,
    properties: PAGE_PROPERTIES,
    defaultAggregation: "content",
    aggregations: {
      content: { singularName: "content" },
      subHeader: { type: "vek.m.IBar", multiple: false },
      customHeaderContent: { singularName: "customHeaderContent" },
      customFooterContent: { singularName: "customFooterContent" },
      messagesIndicator: { type: "vek.m.semantic.MessagesIndicator", multiple: false },
      draftIndicator: { type: "vek.m.DraftIndicator", multiple: false },
      _page: { type: "vek.m.Page", multiple: false, visibility: "hidden" },
    },
    events: { navButtonPress: {} },
  },
  {
    init() {
      this._oSpacer = new ToolbarSpacer();
      this._oFooter = new OverflowToolbar(`${this.getId()}-footer`, { content: this._oSpacer });
      // The footer asks for its content through this replaced getter, so the controls needn't be
      // moved into the toolbar and keep this page as their parent.
      Object.assign(this._oFooter, { getContent: () => this._getFooterContent() });
      this._oPage = new Page(`${this.getId()}-page`, {
        footer: this._oFooter,
        navButtonPress: () => this.fireNavButtonPress(),
      });
      // Replaced for the same reason: the sub header stays in this control's own aggregation.
      Object.assign(this._oPage, { getSubHeader: () => this.getSubHeader() });
      this.setAggregation("_page", this._oPage, true);
    },

    setProperty<This extends ManagedObject>(this: This, name: string, value: unknown, suppress?: boolean): This {
      const isForPage = name in PAGE_PROPERTIES;
      // The inner page gets the new value itself, so this control needn't render again. showFooter
      // is the exception, as onBeforeRendering has to weigh it against the footer's content.
      Control.prototype.setProperty.call(this, name, value, suppress || (isForPage && name !== "showFooter"));
      const page = (this as unknown as SemanticPage)._oPage as unknown as Record<string, (value: unknown) => void>;
      // The value is read back so that the inner page gets what was stored here, not the raw
      // argument.
      if (isForPage) page[Page.getMetadata().getProperty(name)?._sMutator as string](this.getProperty(name));
      return this;
    },

    // Binds the indicator to the number of messages before taking it in: with 3 messages it reads
    // "3", with none it is hidden. Null skips the bindings and empties the aggregation.
    setMessagesIndicator<This>(this: This, indicator?: SemanticButton | null): This {
      const path = "_messages>/length";
      indicator
        ?.setModel(vek.ui.getCore().getMessageManager().getMessageModel(), "_messages")
        .bindProperty("text", { path, formatter: (count: number) => String(count) })
        .bindProperty("visible", { path, formatter: (count: number) => count > 0 });
      (this as SemanticPage).setAggregation("messagesIndicator", indicator);
      return this;
    },

    /** The children of some aggregations, in that order. */
    _collect(...names: string[]): Control[] {
      // A single child and an array both end up in one flat list; an empty aggregation contributes
      // nothing.
      return names.flatMap((name) => this.getAggregation<Control | Control[] | null>(name) ?? []);
    },

    /** What stands at the footer's end; the first is the last to go into the overflow. */
    _getActions(): Control[] {
      return this._collect("customFooterContent");
    },

    _getFooterContent(): Control[] {
      return [...this._collect("messagesIndicator", "draftIndicator"), this._oSpacer, ...this._getActions()];
    },

    onBeforeRendering() {
      // Hidden controls don't count, so a footer holding just an invisible indicator is left out
      // even if showFooter is true.
      const isFilled = this._getFooterContent().some((control) => control !== this._oSpacer && control.getVisible());
      // Suppressed, because a rendering is already under way.
      this._oPage.setProperty("showFooter", this.getShowFooter() && isFilled, true);
    },
  },
);

// Children added to either aggregation go to the inner page; there the header's go by the name
// headerContent.
forwardAggregation(SemanticPage.prototype, "content", (page) => page._oPage, "content");
forwardAggregation(SemanticPage.prototype, "customHeaderContent", (page) => page._oPage, "headerContent");

declare global {
  interface VekTypes {
    "vek.m.semantic.SemanticPage": SemanticPage;
  }
}

export default SemanticPage;
