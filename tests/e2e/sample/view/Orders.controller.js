vek.ui.controller("sample.view.Orders", {
  onOpen(event) {
    const index = event.getSource().getBindingContext().getPath().split("/").pop();
    this.getOwnerComponent().getRouter().navTo("order", { index });
  },
});
