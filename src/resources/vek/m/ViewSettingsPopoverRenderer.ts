/** The control is seen only through the dialog that it opens. */
const SelectDialogRenderer = { render(): void {} };

export default SelectDialogRenderer;
