vek.ui.define(["vek/ui/core/UIComponent"], (UIComponent) =>
  UIComponent.extend("launchpad.apps.adaptation.Component", {
    metadata: { manifest: "json" },

    /** Only key users need the tools, so they load when they are asked for. */
    async adapt() {
      await vek.ui.getCore().loadLibraries(["vek.ui.rta"], { async: true });
      vek.ui.require(["vek/ui/rta/RuntimeAuthoring"], (RuntimeAuthoring) => {
        if (this.bIsDestroyed) return;
        RuntimeAuthoring.disableRestart();
        this.authoring ??= new RuntimeAuthoring({ rootControl: this.getRootControl() });
        this.authoring.start();
      });
    },
  }),
);
