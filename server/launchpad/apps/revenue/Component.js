// The year's revenue against the plan. The service adds it up; the user picks what by, and narrows it down.
vek.ui.define(
  [
    "vek/chart/Chart",
    "vek/chart/library",
    "vek/m/library",
    "vek/ui/core/format/NumberFormat",
    "vek/ui/core/Item",
    "vek/ui/core/routing/HashChanger",
    "vek/ui/core/UIComponent",
  ],
  (Chart, { api }, _library, NumberFormat, Item, HashChanger, UIComponent) => {
    const {
      ActionSheet,
      Breadcrumbs,
      Button,
      FlexItemData,
      HBox,
      Link,
      ObjectNumber,
      OverflowToolbar,
      OverflowToolbarLayoutData,
      Page,
      Select,
      Text,
      Title,
      ToolbarSpacer,
      VBox,
    } = vek.m;

    const TYPES = ["column", "bar", "line", "combination", "bullet", "donut", "scatter"];
    const DIMENSIONS = [
      { name: "Region", label: "Region" },
      { name: "Country", label: "Country", textProperty: "CountryName" },
      { name: "Category", label: "Product category" },
      { name: "Quarter", label: "Quarter" },
      { name: "Customer", label: "Customer", textProperty: "CustomerName" },
    ];

    return UIComponent.extend("launchpad.apps.revenue.Component", {
      metadata: { manifest: "json" },

      createContent() {
        /** One for each level of the chart: the dimension that it added, and what was selected on the way to it. */
        this.levels = [{ dimension: DIMENSIONS[0] }];
        this.chart = new Chart({
          height: "100%",
          chartType: TYPES[0],
          enablePagination: true,
          selectionBehavior: "CATEGORY",
          data: { path: "/Sales" },
          dimensions: [...DIMENSIONS, { name: "Currency" }],
          measures: [
            { name: "Revenue", label: "Revenue", unitBinding: "Currency" },
            { name: "Plan", label: "Plan", unitBinding: "Currency", role: "axis2" },
          ],
          visibleDimensions: ["Region"],
          visibleMeasures: ["Revenue", "Plan"],
          layoutData: new FlexItemData({ growFactor: 1, minHeight: "0" }),
          selectData: (event) => this.noteSelection(event.getParameter("data"), true),
          deselectData: (event) => this.noteSelection(event.getParameter("data"), false),
        });
        this.selected = new Map();
        // Each level has an entry in the browser's history, so that Back leads up. What a reload finds there has gone.
        this.hashes = HashChanger.getInstance();
        if (this.hashes.getHash()) this.hashes.replaceHash("");
        this.hashes.attachEvent("hashChanged", this.followHash, this);

        const names = api.getChartTypes();
        this.types = new Select({
          tooltip: "Type of chart",
          items: TYPES.map((key) => new Item({ key, text: names[key] })),
          change: () => this.chart.setSelectedCategories([]).setChartType(this.types.getSelectedKey()),
        });
        this.menu = new ActionSheet({
          title: "Break down by",
          placement: "Bottom",
          buttons: DIMENSIONS.map((one) => new Button({ text: one.label, press: () => this.drillDown(one) })),
        });
        this.down = new Button({
          text: "Break down",
          type: "Emphasized",
          press: () => this.menu.openBy(this.down),
          layoutData: new OverflowToolbarLayoutData({ priority: "NeverOverflow" }),
        });
        this.down.addDependent(this.menu);
        this.path = new Breadcrumbs();
        this.showLevel();

        const toolbar = new OverflowToolbar({ content: [this.types, new ToolbarSpacer(), this.down] });
        const chart = new VBox({ renderType: "Bare", items: [toolbar, this.path, this.chart] });
        chart.addStyleClass("sampleCard sampleChart");
        const page = new Page({ showHeader: false, content: [this.createHead(), chart] });
        return page.addStyleClass("sampleApp sampleWide sampleFull");
      },

      /** The period and its total, which is one for each currency. */
      createHead() {
        const percent = NumberFormat.getPercentInstance({ maxFractionDigits: 1 });
        const amount = {
          parts: ["Revenue", "Currency"],
          type: "vek.ui.model.type.Currency",
          formatOptions: { showMeasure: false, style: "short" },
        };
        const share = {
          parts: ["Revenue", "Plan"],
          formatter: (revenue, plan) => plan && `${percent.format(revenue / plan)} of the plan`,
        };
        const total = new VBox({
          renderType: "Bare",
          alignItems: "End",
          items: [new ObjectNumber({ number: amount, unit: "{Currency}" }), new Text({ text: share })],
        });
        const parameters = { select: "Currency,Revenue,Plan" };
        const totals = new HBox({ renderType: "Bare", items: { path: "/Sales", parameters, template: total } });
        const title = new VBox({
          renderType: "Bare",
          items: [new Title({ text: "Year 2026", level: "H1" }), new Text({ text: "All customers" })],
        });
        const head = new HBox({ renderType: "Bare", items: [title, totals] });
        return head.addStyleClass("sampleCard sampleHead");
      },

      exit() {
        this.hashes.detachEvent("hashChanged", this.followHash, this);
      },

      /** Keeps the texts of the selected points, by dimension. */
      noteSelection(points, isSelected) {
        for (const { data } of points) {
          const row = this.chart.getBinding("data").getContextByIndex(data._context_row_number);
          const shown = DIMENSIONS.filter(({ name }) => name in data);
          // A region has a point for each currency.
          const key = JSON.stringify([row?.getProperty("Currency"), ...shown.map(({ name }) => data[name])]);
          const texts = shown.map(({ name, textProperty = name }) => [name, row?.getProperty(textProperty)]);
          if (isSelected) this.selected.set(key, new Map(texts));
          else this.selected.delete(key);
        }
      },

      /** What is selected, in a few words: "Drives" of Czechia is more than "Drives". */
      describeSelection() {
        const points = [...this.selected.values()];
        const parts = this.levels.flatMap(({ dimension: { name, label } }) => {
          const texts = new Set(points.flatMap((point) => point.get(name) ?? []));
          return texts.size > 1 ? `${label} (${texts.size})` : [...texts];
        });
        return parts.join(", ");
      },

      drillDown(dimension) {
        this.levels.push({ dimension, within: this.describeSelection() });
        this.chart.drillDown(dimension.name);
        this.showLevel();
        this.hashes.setHash(String(this.levels.length - 1));
      },

      goUp(index) {
        history.go(index + 1 - this.levels.length);
      },

      followHash() {
        const [index, last] = [Number(this.hashes.getHash()), this.levels.length - 1];
        if (index < last) this.drillUp(index);
        // Nobody knows any more what was selected on the way down.
        else if (index > last) this.hashes.replaceHash(last ? String(last) : "");
      },

      drillUp(index) {
        this.levels.length = index + 1;
        this.chart.drillUp(index);
        this.showLevel();
      },

      showLevel() {
        this.selected.clear();
        const titles = this.levels.map(({ dimension }, index) => {
          // Each level shows a part of the one above it.
          const parts = this.levels.slice(0, index + 1).flatMap(({ within }) => within || []);
          return `${parts.length ? `${parts.join(", ")} by` : "By"} ${dimension.label.toLowerCase()}`;
        });
        this.path.setCurrentLocationText(titles.pop()).destroyLinks();
        for (const [index, title] of titles.entries()) {
          this.path.addLink(new Link({ press: () => this.goUp(index) }).setText(title));
        }

        const open = DIMENSIONS.filter((one) => !this.levels.some(({ dimension }) => dimension === one));
        this.down.setEnabled(open.length > 0);
        for (const [index, button] of this.menu.getButtons().entries())
          button.setVisible(open.includes(DIMENSIONS[index]));

        // A drill from a donut leaves the plan behind, which some types cannot do without.
        const available = this.chart.getAvailableChartTypes().available.map(({ chart }) => chart);
        for (const item of this.types.getItems()) item.setEnabled(available.includes(item.getKey()));
      },
    });
  },
);
