vek.ui.define(
  [
    "vek/m/MessageBox",
    "vek/m/MessageToast",
    "vek/ui/comp/findRefusedField",
    "vek/ui/core/mvc/Controller",
    "../../save",
  ],
  (MessageBox, MessageToast, findRefusedField, Controller, save) =>
    Controller.extend("launchpad.apps.adaptation.Supplier", {
      onInit() {
        this.getView().bindElement("/Suppliers('S-10482')");
        // Restoring the original reloads the page, and the key user wants to go on.
        if (sessionStorage.getItem("vek.ui.rta.restart")) this.onAdapt();
      },

      onAdapt() {
        this.getOwnerComponent().adapt();
      },

      async onSave() {
        const refused = await findRefusedField(this.getView());
        if (refused) return refused.focus();
        const model = this.getView().getModel();
        if (!model.hasPendingChanges()) return MessageToast.show("Nothing has changed.");
        if (await save(model)) MessageToast.show("Supplier saved.");
        else MessageBox.error("Not everything could be saved.");
      },
    }),
);
