vek.ui.define([], () => (_model, work) => {
  const { List, MessageBox, MessageToast, StandardListItem } = vek.m;
  const euros = new Intl.NumberFormat("en", { style: "currency", currency: "EUR" }).format;
  const DECISIONS = { Approve: "Approved", Reject: "Rejected" };

  function ask(event) {
    if (list.getBusy()) return;
    const request = event.getSource().getBindingContext().getObject();
    MessageBox.show(`${request.from} asks for ${euros(request.amount)}. ${request.reason}`, {
      title: request.title,
      actions: [...Object.keys(DECISIONS), MessageBox.Action.CANCEL],
      types: { Approve: "Accept", Reject: "Reject" },
      onClose: (action) => action in DECISIONS && decide(request, DECISIONS[action]),
    });
  }

  async function decide({ id }, decision) {
    list.setBusy(true);
    if (await work.change(`approvals/${id}`, { decision })) MessageToast.show(decision);
    list.setBusy(false);
  }

  const template = new StandardListItem({
    title: "{title}",
    description: "{from}",
    info: { path: "amount", formatter: euros },
    icon: "vek-icon://{icon}",
    type: "Navigation",
    press: ask,
  });
  const list = new List({ noDataText: "Nothing is waiting for you.", items: { path: "/approvals", template } });
  return list;
});
