vek.ui.define(
  ["vek/m/MessageBox", "vek/m/MessageToast", "vek/ui/core/mvc/Controller"],
  (MessageBox, MessageToast, Controller) =>
    Controller.extend("launchpad.apps.adaptation.Supplier", {
      onInit() {
        this.getView().bindElement("/Suppliers('S-10482')");
        // Restoring the original reloads the page, and the key user wants to go on.
        if (sessionStorage.getItem("vek.ui.rta.restart")) this.onAdapt();
      },

      onAdapt() {
        this.getOwnerComponent().adapt();
      },

      onSave() {
        const model = this.getView().getModel();
        const failed = () => MessageBox.error("The supplier could not be saved.");
        if (!model.hasPendingChanges()) return MessageToast.show("Nothing has changed.");
        model.submitChanges({
          success: () => (model.hasPendingChanges() ? failed() : MessageToast.show("Supplier saved.")),
          error: failed,
        });
      },
    }),
);
