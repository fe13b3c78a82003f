/** The control is seen only through the dialog that it opens. */
const ViewSettingsDialogRenderer = { render(): void {} };

export default ViewSettingsDialogRenderer;
