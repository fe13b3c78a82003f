vek.ui.define(["vek/ui/core/mvc/Controller", "../format"], (Controller, format) =>
  Controller.extend("launchpad.apps.purchasing.view.Orders", {
    format,

    onOpen(event) {
      const id = event.getSource().getBindingContext().getProperty("OrderID");
      this.getOwnerComponent().getRouter().navTo("order", { id });
    },
  }),
);
