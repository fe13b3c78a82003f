// A sample launchpad, written as any app is: against the framework's public interface, and without a build.
vek.ui.define(
  ["vek/m/App", "vek/m/Page", "vek/ui/core/routing/HashChanger", "vek/ui/model/json/JSONModel", "./data", "./home"],
  (App, Page, HashChanger, JSONModel, data, createHome) => {
    /** Each has a module in `apps`, which loads when its tile is first pressed. */
    const TITLES = new Map([
      ["approvals", "Approvals"],
      ["tasks", "Tasks"],
      ["leave", "Leave"],
      ["deliveries", "Deliveries"],
      ["people", "People"],
      ["notes", "Notes"],
    ]);

    function show(options) {
      const hashes = HashChanger.getInstance();
      const model = new JSONModel(data);
      const home = createHome({ ...options, titles: TITLES, open: (name) => hashes.setHash(name) });
      const app = new App({ pages: [home] }).setModel(model).placeAt(document.body);

      function open(name, createContent) {
        if (hashes.getHash() !== name) return;
        if (!app.getPage(name)) {
          const settings = { title: TITLES.get(name), showNavButton: true, content: createContent(model) };
          const page = new Page(name, { ...settings, navButtonPress: () => hashes.setHash("") });
          app.addPage(page.addStyleClass("sampleApp"));
        }
        app.to(name);
      }

      hashes.attachEvent("hashChanged", (event) => {
        const name = event.getParameter("newHash");
        if (TITLES.has(name)) vek.ui.require([`launchpad/apps/${name}`], (create) => open(name, create));
        else app.backToTop();
      });
      hashes.init();
    }

    return (options) => {
      // The client puts its own logout in place of this one.
      vek.brelm = { Container: { logout: () => location.replace("/") } };
      vek.ui.getCore().attachInit(() => show(options));
    };
  },
);
