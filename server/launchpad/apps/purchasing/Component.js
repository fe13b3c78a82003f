// Purchase orders, which are changed as drafts: what the user types is on the server at once, but counts only when saved.
vek.ui.define(["vek/ui/core/UIComponent"], (UIComponent) =>
  UIComponent.extend("launchpad.apps.purchasing.Component", {
    metadata: { manifest: "json" },

    init() {
      UIComponent.prototype.init.call(this);
      this.getRouter().initialize();
    },
  }),
);
