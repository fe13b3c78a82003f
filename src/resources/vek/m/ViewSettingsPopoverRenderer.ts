/** The control is seen only through the popover that it opens. */
const ViewSettingsPopoverRenderer = { render(): void {} };

export default ViewSettingsPopoverRenderer;
