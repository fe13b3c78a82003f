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
          .attachMetadataFailed(() => this.showFailure(true));
        this.bind();
        // Restoring the original reloads the page, and the key user wants to go on.
        if (sessionStorage.getItem("vek.ui.rta.restart")) this.onAdapt();
      },

      bind() {
        const [id] = this.getOwnerComponent().getComponentData()?.startupParameters?.ID ?? ["S-10482"];
        const dataReceived = (event) => this.showFailure(Boolean(event.getParameter("error")));
        this.getView().bindElement({ path: `/Suppliers('${encodeURIComponent(id)}')`, events: { dataReceived } });
      },

      /** Without it, the fields would seem to be empty. */
      showFailure(hasFailed) {
        const isEmpty = hasFailed && !this.getView().getBindingContext()?.getProperty("ID");
        this.byId("page").setVisible(!isEmpty);
        this.byId("failure").setVisible(isEmpty);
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
