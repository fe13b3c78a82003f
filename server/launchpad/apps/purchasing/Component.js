// Purchase orders, which are changed as drafts: what the user types is on the server at once, but counts only when saved.
vek.ui.define(
  ["vek/ui/core/UIComponent", "vek/ui/generic/app/ApplicationController", "vek/ui/model/odata/v2/ODataModel"],
  (UIComponent, ApplicationController, ODataModel) => {
    const SERVICE = "/odata/drafts/sample/";

    return UIComponent.extend("launchpad.apps.purchasing.Component", {
      metadata: { manifest: "json" },

      init() {
        // A model of the manifest would end with the component, and with it the requests that have not left yet.
        const model = new ODataModel(SERVICE, { annotationURI: `${SERVICE}annotations`, defaultCountMode: "Inline" });
        this.application = new ApplicationController(model);
        this.setModel(model);
        UIComponent.prototype.init.call(this);
        this.getRouter().initialize();
      },

      /**
       * Entries travel to the draft by themselves. The user has to know of them only once that has failed, or while a step
       * is waited for, which may get no answer.
       */
      hasUnsavedWork() {
        return Boolean(this.hasFailed || this.isWaiting) && UIComponent.prototype.hasUnsavedWork.call(this);
      },

      /** What has been asked for still reaches the draft. If it fails, it is tried again, and the shell tells the outcome. */
      exit() {
        const [model, { application }] = [this.getModel(), this];
        const end = () => {
          application.destroy();
          model.submitChanges({ groupId: "Changes" });
          model.destroy();
        };
        application.triggerSubmitChanges({ noBlockUI: true, noShowResponse: true }).then(end, end);
      },
    });
  },
);
