import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type SearchField from "./SearchField";

const SearchFieldRenderer = {
  render(output: RenderManager, field: SearchField): void {
    const id = field.getId();
    const refreshes = field.getShowRefreshButton();
    output.open("div", {
      root: field,
      class: ["vekMSF", field.getValue() && "vekMSFVal", !field.getEnabled() && "vekMSFDisabled"],
      style: { width: field.getWidth() },
      title: field.getTooltip_AsString() || null,
    });
    output.open("form", { class: "vekMSFF" });
    this.renderInput(output, field);
    // The keyboard has Escape, Enter and F5 for what the two buttons do.
    output.element("div", {
      id: `${id}-reset`,
      class: "vekMSFR vekMSFB",
      title: getText("SEARCHFIELD_RESET"),
      "aria-hidden": true,
    });
    output.element("div", {
      id: `${id}-search`,
      class: ["vekMSFS vekMSFB", refreshes && "vekMSFReload"],
      title: (refreshes && field.getRefreshButtonTooltip()) || null,
      "aria-hidden": true,
    });
    output.close("form").close("div");
  },

  renderInput(output: RenderManager, field: SearchField): void {
    output.openStart("input", {
      id: `${field.getId()}-I`,
      class: "vekMSFI",
      type: "search",
      value: field.getValue(),
      placeholder: field._getPlaceholder(),
      maxlength: field.getMaxLength() > 0 && field.getMaxLength(),
      disabled: !field.getEnabled() && "disabled",
      autocomplete: "off",
      autocorrect: "off",
    });
    output.writeAccessibilityState(field, {
      label: field.getTooltip_AsString() || field._getPlaceholder(),
      autocomplete: field.getEnableSuggestions() ? "list" : null,
      describedby: { value: field._sAriaF5Label, append: true },
    });
    output.openEnd();
  },
};

export default SearchFieldRenderer;
