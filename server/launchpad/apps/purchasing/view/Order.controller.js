vek.ui.define(
  [
    "vek/ui/core/mvc/Controller",
    "vek/ui/generic/app/ApplicationController",
    "vek/ui/generic/app/util/ActionUtil",
    "../format",
  ],
  (Controller, ApplicationController, ActionUtil, format) => {
    /** The controllers tell the user of a failure themselves. */
    const told = () => {};

    return Controller.extend("launchpad.apps.purchasing.view.Order", {
      format,

      onInit() {
        const component = this.getOwnerComponent();
        this.model = component.getModel();
        this.application = new ApplicationController(this.model, this.getView());
        this.transaction = this.application.getTransactionController();
        component.getRouter().getRoute("order").attachPatternMatched(this.onMatched, this);
      },

      /** A draft that the user has left goes on where it was. */
      async onMatched(event) {
        const { id } = event.getParameter("arguments");
        this.id = id;
        this.getView().unbindElement();
        await this.model.getMetaModel().loaded();
        const path = this.pathOf(true);
        this.model.read(path, {
          urlParameters: { $expand: "DraftAdministrativeData" },
          success: (order) => id === this.id && this.show(!order.DraftAdministrativeData?.DraftIsCreatedByMe),
          error: () => id === this.id && this.getOwnerComponent().getRouter().navTo("orders", {}, true),
        });
      },

      pathOf(IsActiveEntity) {
        return `/${this.model.createKey("Orders", { OrderID: this.id, IsActiveEntity })}`;
      },

      show(isActive) {
        this.getView().bindElement(this.pathOf(isActive));
      },

      getOrder() {
        return this.getView().getBindingContext();
      },

      onEdit() {
        this.transaction.editEntity(this.getOrder(), true).then(() => this.show(false), told);
      },

      onChange(event) {
        const field = event.getSource();
        const binding = field.getBinding("value");
        this.application.propertyChanged("Orders", binding.getPath(), binding, field).catch(told);
      },

      onSave() {
        const drafts = this.transaction.getDraftController();
        drafts.activateDraftEntity(this.getOrder()).then(() => this.endDraft(), told);
      },

      onDiscard() {
        this.transaction.deleteEntity(this.getOrder()).then(() => this.endDraft(), told);
      },

      /** What was read of the active order, its items too, is of the time before the draft. */
      endDraft() {
        this.show(true);
        this.model.refresh();
      },

      /** The service's actions are named as the buttons are. */
      onAction(event) {
        const name = event.getSource().getText();
        const action = new ActionUtil({ applicationController: this.application });
        action.setController(this).setContexts([this.getOrder()]);
        action
          .call(`/${name}`, name)
          .catch(told)
          .finally(() => action.destroy());
      },

      onExit() {
        this.id = undefined;
        this.application.destroy();
      },
    });
  },
);
