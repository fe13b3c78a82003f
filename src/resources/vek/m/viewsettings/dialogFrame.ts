/*
 * Builds the pages, bars, titles and buttons of the view settings dialog on demand. A part is
 * requested by name through _keep, with a function that makes it, and making one part requests the
 * parts it contains: the first page brings its header, and the header its title. Both pages put
 * themselves into the navigation container as they are made. The segmented button turns a chosen
 * tab into a change of page, and the reset buttons lead to the dialog's clearing of filters.
 */
import log from "vek.util.log";
import Bar from "../Bar";
import Button from "../Button";
import getText from "../helpers/getText";
import Label from "../Label";
import NavContainer from "../NavContainer";
import Page from "../Page";
import SegmentedButton from "../SegmentedButton";
import type ViewSettingsDialog from "../ViewSettingsDialog";
import choices from "./choices";

/** The members that make the pages and bars of the view settings dialog, each on first request. */
const dialogFrame = {
  _getNavContainer(this: ViewSettingsDialog): NavContainer {
    return this._keep("navcontainer", (id) => new NavContainer(id));
  },

  /** @param onlyIfThere Does not make the page. */
  _getPage1(this: ViewSettingsDialog, onlyIfThere?: boolean): Page {
    // May give undefined in spite of the declared type, so whoever passes the flag has to check.
    if (onlyIfThere) return this._mParts.get("page1") as Page;
    return this._keep("page1", (id) => {
      const page = new Page(id, { title: getText("VIEWSETTINGS_TITLE"), customHeader: this._getHeader() });
      // Inserted at 0, so this page stands first even if the second was made before it.
      this._getNavContainer().insertPage(page, 0);
      return page;
    });
  },

  _getPage2(this: ViewSettingsDialog): Page {
    return this._keep("page2", (id) => {
      // Not kept by name like the other parts: this button is made once together with the page and
      // belongs to its bar.
      const back = new Button(`${this.getId()}-backbutton`, {
        icon: "vek-icon://nav-back",
        tooltip: getText("BUTTON_BACK"),
        press: () => this._pressBackButton(),
      });
      const bar = new Bar({
        contentLeft: [back],
        contentMiddle: [this._getDetailTitleLabel()],
        contentRight: [createResetButton(this, `${this.getId()}-detailresetbutton`)],
      });
      const customHeader = bar.addStyleClass("vekMVSDBar");
      const page = new Page(id, { title: getText("VIEWSETTINGS_TITLE_FILTERBY"), customHeader });
      this._getNavContainer().addPage(page);
      return page;
    });
  },

  _getTitleLabel(this: ViewSettingsDialog): Label {
    return this._keep("title", (id) => createTitle(id, "VIEWSETTINGS_TITLE"));
  },

  _getDetailTitleLabel(this: ViewSettingsDialog): Label {
    return this._keep("detailtitle", (id) => createTitle(id, "VIEWSETTINGS_TITLE_FILTERBY"));
  },

  _getHeader(this: ViewSettingsDialog): Bar {
    return this._keep("header", () => new Bar({ contentMiddle: [this._getTitleLabel()] }).addStyleClass("vekMVSDBar"));
  },

  _getSubHeader(this: ViewSettingsDialog): Bar {
    return this._keep("subheader", () =>
      new Bar({ contentLeft: [this._getSegmentedButton()] }).addStyleClass("vekMVSDBar"),
    );
  },

  _getSegmentedButton(this: ViewSettingsDialog): SegmentedButton {
    return this._keep("segments", () =>
      new SegmentedButton({ width: "100%" }).addStyleClass("vekMVSDSeg").attachSelect((event) => {
        const id = event.getParameter("id");
        // The event tells only the id of the button, so the tab is looked up by it. An id of no
        // present tab changes no page but is still logged.
        const tab = this._getTabs().find(({ button }) => button.getId() === id);
        if (tab) this._switchToPage(tab.page);
        log.info(`press event segmented: ${id}`);
      }),
    );
  },

  // Like the other two tab buttons it has no press handler; choosing it is handled by the
  // segmented button.
  _getSortButton(this: ViewSettingsDialog): Button {
    return this._keep("sortbutton", (id) => createTabButton(id, "sort"));
  },

  _getGroupButton(this: ViewSettingsDialog): Button {
    return this._keep("groupbutton", (id) => createTabButton(id, "group"));
  },

  _getFilterButton(this: ViewSettingsDialog): Button {
    return this._keep("filterbutton", (id) => createTabButton(id, "filter"));
  },

  // The second page has a reset button of its own with another id, since both can exist at once.
  _getResetButton(this: ViewSettingsDialog): Button {
    return this._keep("resetbutton", (id) => createResetButton(this, id));
  },
};

function createTitle(id: string, key: string): Label {
  return new Label(id).setText(getText(key)).addStyleClass("vekMVSDTitle");
}

function createTabButton(id: string, kind: keyof typeof choices.TAB_ICONS): Button {
  // For "sort" the key is VIEWSETTINGS_TITLE_SORT, so a new kind needs a text under such a key
  // besides its icon.
  const tooltip = getText(`VIEWSETTINGS_TITLE_${kind.toUpperCase()}`);
  return new Button(id, { icon: choices.TAB_ICONS[kind], tooltip });
}

function createResetButton(dialog: ViewSettingsDialog, id: string): Button {
  const tooltip = getText("VIEWSETTINGS_CLEAR_FILTER_TOOLTIP");
  // Clears the preset filter and the values of all fields, not just those of the page on which the
  // button stands.
  return new Button(id, { icon: "vek-icon://refresh", tooltip, press: () => dialog._onClearFilters() });
}

export default dialogFrame;
