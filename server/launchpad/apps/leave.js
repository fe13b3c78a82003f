vek.ui.define(["vek/ui/core/format/DateFormat"], (DateFormat) => (model, work) => {
  const { Button, DateRangeSelection, Label, List, MessageToast, ProgressIndicator } = vek.m;
  const { SegmentedButton, SegmentedButtonItem, StandardListItem, Text, Title, VBox } = vek.m;

  const inWords = (days) => (days === 1 ? "1 day" : `${days} days`);
  const toText = DateFormat.getDateInstance({ pattern: "yyyy-MM-dd" });
  const shown = new Intl.DateTimeFormat("en", { dateStyle: "medium" });
  const describe = (from, to, days) => `${shown.formatRange(toText.parse(from), toText.parse(to))} · ${inWords(days)}`;

  /** From Monday to Friday. */
  function workingDays(first, last) {
    let count = 0;
    for (const day = new Date(first); day <= last; day.setDate(day.getDate() + 1)) if (day.getDay() % 6) count++;
    return count;
  }

  function nextWorkingDay() {
    const day = new Date(new Date().setHours(0, 0, 0, 0));
    do day.setDate(day.getDate() + 1);
    while (!(day.getDay() % 6));
    return day;
  }

  const kinds = ["Holiday", "Training", "Family"].map((kind) => new SegmentedButtonItem({ key: kind, text: kind }));
  const kind = new SegmentedButton({ items: kinds, selectedKey: "Holiday", width: "100%" });
  const send = new Button({ text: "Send request", type: "Emphasized", press: request });
  const [dateValue, secondDateValue] = [nextWorkingDay(), nextWorkingDay()];
  const dates = new DateRangeSelection({ dateValue, secondDateValue, change: update });
  const length = new Text();
  const CHOOSE = "Choose the first and the last day";
  let isRange = true;
  update();

  /** Of what is chosen; 0 while that is no range. */
  function count() {
    const [first, last] = [dates.getDateValue(), dates.getSecondDateValue()];
    return first && isRange ? workingDays(first, last ?? first) : 0;
  }

  function update(event) {
    if (event) {
      isRange = event.getParameter("valid");
      dates.setValueState(isRange ? "None" : "Error").setValueStateText(CHOOSE);
    }
    const days = count();
    length.setText(days ? `${inWords(days)}, without weekends` : CHOOSE);
  }

  /** The button can always be pressed: a disabled one would lose the focus, and Tab would pass by it. */
  async function request() {
    if (send.getBusy()) return;
    const days = count();
    const { left } = model.getProperty("/leave");
    const isRefused = !days || days > left;
    dates
      .setValueState(isRefused ? "Error" : "None")
      .setValueStateText(days ? `You have ${inWords(left)} left.` : CHOOSE);
    if (isRefused) return dates.focus();
    const first = dates.getDateValue();
    const [from, to] = [first, dates.getSecondDateValue() ?? first].map((day) => toText.format(day));
    send.setBusy(true);
    const isSent = await work.add("leave", { kind: kind.getSelectedKey(), from, to, days });
    send.setBusy(false);
    if (!isSent) return;
    MessageToast.show("Request sent");
    // The next request is a new one. Who presses twice has meant one.
    if (toText.format(dates.getDateValue()) === from) dates.setValue("");
    update();
  }

  const head = new VBox({
    renderType: "Bare",
    items: [
      new Title({ text: { path: "/leave/left", formatter: (left) => `${inWords(left)} left` }, level: "H2" }),
      new ProgressIndicator({
        percentValue: { path: "/leave", formatter: (leave) => leave && (100 * leave.left) / leave.days },
        displayValue: "",
      }),
    ],
  });
  const template = new StandardListItem({
    title: "{kind}",
    description: { parts: ["from", "to", "days"], formatter: describe },
    info: "{status}",
    infoState: "{state}",
    icon: "vek-icon://calendar",
  });
  return [
    head.addStyleClass("sampleForm"),
    new VBox({
      renderType: "Bare",
      items: [
        new Label({ text: "Kind of leave", labelFor: kind }),
        kind,
        new Label({ text: "First and last day", labelFor: dates }),
        dates,
        length.addStyleClass("sampleHint"),
        send,
      ],
    }).addStyleClass("sampleForm"),
    new List({ headerText: "This year", items: { path: "/leave/requests", template } }),
  ];
});
