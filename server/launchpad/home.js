vek.ui.define(["./Tile"], (Tile) => {
  const { ActionSheet, Bar, Button, FlexBox, Image, MessageBox, Page, Text, Title, VBox } = vek.m;

  /** Empty until its data have come. */
  const derived = (path, formatter) => ({ path, formatter: (data) => (data ? formatter(data) : undefined) });
  const count = (path, test) => derived(path, (list) => String(list.filter(test ?? Boolean).length));
  const share = (path, test) => derived(path, (list) => list.filter(test).length / (list.length || 1));
  const isOnTime = ({ state }) => state === "Success";

  const GROUPS = {
    "My work": {
      approvals: { icon: "inbox", category: 1, figure: count("/approvals"), caption: "waiting for you" },
      tasks: {
        icon: "multiselect-all",
        category: 3,
        figure: count("/tasks", ({ done }) => !done),
        caption: "still open",
        share: share("/tasks", ({ done }) => done),
      },
      leave: {
        icon: "calendar",
        category: 6,
        figure: derived("/leave", ({ left }) => String(left)),
        caption: "days left",
        share: derived("/leave", ({ left, days }) => left / days),
      },
      notes: { icon: "lock", category: 4, caption: "Kept in this device's vault" },
    },
    "Sales and production": {
      "Sales-overview": { icon: "layout-dashboard", category: 1, caption: "Customers, orders and revenue at a glance" },
      "Sales-dashboard": { icon: "layout-board", category: 9, caption: "The same cards, in sizes of your own" },
      "Revenue-analyze": { icon: "chart-bar", category: 5, caption: "Against the plan, from region to customer" },
      "Workshop-plan": { icon: "timeline", category: 3, caption: "Machines and their jobs in January" },
    },
    Buying: {
      "Order-manage": { icon: "shopping-cart", category: 6, caption: "Change and approve orders" },
      "Supplier-manage": { icon: "building-factory-2", category: 8, caption: "Contacts, terms and delivery" },
      "Rule-edit": { icon: "scale", category: 7, caption: "Who approves which order" },
    },
    Company: {
      deliveries: {
        icon: "truck",
        category: 5,
        figure: count("/deliveries"),
        caption: derived("/deliveries", (list) => `due, ${list.filter(isOnTime).length} on time`),
        share: share("/deliveries", isOnTime),
      },
      people: { icon: "person-placeholder", category: 2, figure: count("/people"), caption: "in your team" },
    },
  };

  function header() {
    const signOut = () =>
      MessageBox.confirm(
        "This ends your session. Your notes are only on this device: they may be deleted or, without a passcode, be seen by whoever opens the app next.",
        {
          title: "Sign out?",
          onClose: (action) => action === MessageBox.Action.OK && vek.brelm.Container.logout(),
        },
      );
    const menu = new ActionSheet({
      buttons: [
        new Button({ text: "Settings and help", icon: "vek-icon://action-settings", press: () => vek.Toolbar?.show() }),
        new Button({ text: "Sign out", icon: "vek-icon://logout", press: signOut }),
      ],
    });
    const account = new Button("account", {
      icon: "vek-icon://person-placeholder",
      tooltip: "Account",
      type: "Transparent",
      press: () => menu.openBy(account),
    }).addDependent(menu);
    const brand = [
      new Image({ src: "icon.svg", width: "1.75rem", densityAware: false }),
      new Title({ text: "Meridian Works" }),
    ];
    return new Bar({ contentLeft: brand, contentRight: account });
  }

  function welcome(isDemo) {
    const [day, greeting] = [new Text(), new Title({ level: "H1" })];
    // The launchpad may stay open for days, and a sleeping device's timers stand still.
    const greet = () => {
      const now = new Date();
      day.setText(now.toLocaleDateString("en", { weekday: "long", day: "numeric", month: "long" }));
      greeting.setText(`Good ${now.getHours() < 12 ? "morning" : now.getHours() < 18 ? "afternoon" : "evening"}`);
    };
    greet();
    setInterval(greet, 60_000);
    document.addEventListener("visibilitychange", greet);
    const news = derived("/approvals", ({ length }) =>
      length ? `${length} ${length === 1 ? "approval is" : "approvals are"} waiting.` : "Nothing is waiting for you.",
    );
    return new VBox({
      renderType: "Bare",
      items: [day, greeting, new Text({ text: isDemo ? "This is a demo. Try anything." : news })],
    }).addStyleClass("sampleWelcome vekContrast");
  }

  return ({ isDemo, titleOf, open }) => {
    const toTile = ([name, { icon, ...settings }]) =>
      new Tile(`tile-${name}`, {
        ...settings,
        title: titleOf(name),
        icon: `vek-icon://${icon}`,
        press: () => open(name),
      });
    const groups = Object.entries(GROUPS).flatMap(([title, tiles]) => [
      new Title({ text: title, level: "H2" }).addStyleClass("sampleHeading"),
      new FlexBox({ renderType: "Bare", items: Object.entries(tiles).map(toTile) }).addStyleClass("sampleTiles"),
    ]);
    const landmarkInfo = new vek.m.PageAccessibleLandmarkInfo({ rootRole: "None", headerRole: "Banner" });
    const page = new Page("home", { customHeader: header(), content: [welcome(isDemo), ...groups], landmarkInfo });
    return page.addStyleClass("sampleHome");
  };
});
