vek.ui.define(["vek/ui/core/mvc/Controller", "vek/ui/core/UIComponent"], (Controller, UIComponent) =>
  Controller.extend("sample.view.Order", {
    onInit() {
      UIComponent.getRouterFor(this).getRoute("order").attachPatternMatched(this.onMatched, this);
    },

    onMatched(event) {
      this.getView().bindElement(`/orders/${event.getParameter("arguments").index}`);
    },

    onBack() {
      UIComponent.getRouterFor(this).navTo("orders");
    },
  }),
);
