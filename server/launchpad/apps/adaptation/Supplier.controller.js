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
        this.getOwnerComponent()
          .getModel()
          .attachMetadataFailed(() => this.tellOfFailure());
        this.getView().bindElement({
          path: "/Suppliers('S-10482')",
          events: { dataReceived: (event) => event.getParameter("error") && this.tellOfFailure() },
        });
        // Restoring the original reloads the page, and the key user wants to go on.
        if (sessionStorage.getItem("vek.ui.rta.restart")) this.onAdapt();
      },

      /** Without it, the fields would seem to be empty. */
      tellOfFailure() {
        if (this.getView().getBindingContext()?.getProperty("ID")) return;
        MessageBox.error("Check your connection and open the page again.", {
          title: "The supplier could not be loaded",
        });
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
