vek.ui.define([], () => ({
  money: (amount, currency) =>
    amount && currency ? `${new Intl.NumberFormat("en", { minimumFractionDigits: 2 }).format(amount)} ${currency}` : "",
  status: (status, hasDraft) => (hasDraft ? "Being changed" : status === "Open" ? "Waiting" : status),
  state: (status, hasDraft) => (hasDraft ? "None" : status === "Open" ? "Warning" : "Success"),
}));
