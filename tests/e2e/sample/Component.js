vek.ui.define(["vek/ui/core/UIComponent"], (UIComponent) =>
  UIComponent.extend("sample.Component", {
    metadata: { manifest: "json" },

    init() {
      UIComponent.prototype.init.call(this);
      document.title = this.getManifestEntry("/vek.app/title");
      this.getRouter().initialize();
    },
  }),
);
