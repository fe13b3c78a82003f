/** The user's approvals, tasks and leave. The server keeps them, and other windows change them, too. */
vek.ui.define(["vek/brelm/recover", "vek/m/MessageBox"], (recover, MessageBox) => {
  const TIME_LIMIT = 15_000;

  return class Work {
    #model;
    #address;
    /** One request after the other, so that the last answer is the newest. */
    #last;
    #waiting = 0;
    #unsaved = 0;
    #stored = {};
    /** By new entry: the id under which the server may have it or not. */
    #uncertain = new Map();
    /** By path: the last entry. An older one isn't sent again, or a tick that was taken back would return. */
    #newest = new Map();
    #question;

    /** @param address A promise, since it depends on the user. */
    constructor(model, address) {
      this.#model = model;
      this.#last = address.then((known) => {
        this.#address = known;
      });
      // A tick looks as if it were saved.
      addEventListener("beforeunload", (event) => this.#unsaved && event.preventDefault());
    }

    /** What other windows have changed. It is only looked up, so nobody is asked to sign on for it. */
    read() {
      return this.#request("");
    }

    /** For who needs the work now. Gives whether it has come. */
    async load() {
      return Boolean((await this.#insist("")).work);
    }

    /** Sends a new entry, as `change` does. Who sends the same again after a failure has meant one. */
    async add(kind, entry) {
      const key = JSON.stringify([kind, entry]);
      const former = this.#uncertain.get(key);
      const isNew = !former || JSON.stringify(this.#stored).includes(former);
      const id = isNew ? crypto.randomUUID() : former;
      this.#uncertain.set(key, id);
      const isAdded = await this.change(`${kind}/${id}`, entry);
      if (isAdded) this.#uncertain.delete(key);
      return isAdded;
    }

    /** Gives whether the server has taken the change. If not, the user has been told, and didn't want to try again. */
    async change(path, entry) {
      this.#unsaved++;
      this.#newest.set(path, entry);
      const options = { method: "PUT", body: JSON.stringify(entry), keepalive: true };
      let answer = await this.#insist(path, options);
      while (!answer.work && !answer.refusal && this.#newest.get(path) === entry && (await this.#askToRetry()))
        answer = await this.#insist(path, options);
      this.#unsaved--;
      if (answer.work) return true;
      if (answer.refusal) MessageBox.error(answer.refusal);
      // Another window was faster, or only the answer was lost.
      this.read();
      return false;
    }

    /** Once for all that fail together. */
    #askToRetry() {
      this.#question ??= new Promise((resolve) =>
        MessageBox.error("Your change may not have been saved. Check your connection and try again.", {
          title: "The server doesn't answer",
          actions: ["Try again", MessageBox.Action.CANCEL],
          onClose: (action) => resolve(action === "Try again"),
        }),
      ).finally(() => {
        this.#question = undefined;
      });
      return this.#question;
    }

    /** After the session's end, the user signs on again first. Without a reason, the client has done that by itself. */
    async #insist(path, options) {
      const answer = await this.#request(path, options);
      const isWorthIt = answer.isForeign && ["AGAIN", undefined].includes(await recover(this.#address));
      return isWorthIt ? this.#request(path, options) : answer;
    }

    async #request(path, options) {
      this.#waiting++;
      this.#last = this.#last.then(() => this.#send(path, options));
      const answer = await this.#last;
      if (answer.work) this.#stored = answer.work;
      // The answer knows nothing of the changes that still wait.
      if (!--this.#waiting) this.#model.setData({ ...this.#model.getData(), ...structuredClone(this.#stored) });
      return answer;
    }

    /** Gives the `work` as it is stored, or why the server refuses the change; nothing where no answer has come. */
    async #send(path, options) {
      const signal = AbortSignal.timeout(TIME_LIMIT);
      const response = await fetch(this.#address + path, { ...options, signal }).catch(() => undefined);
      if (!response) return {};
      if (response.status === 409) return { refusal: await response.text() };
      const work = response.ok ? await response.json().catch(() => undefined) : undefined;
      // Else it may be a sign-on page.
      return work ? { work } : { isForeign: true };
    }
  };
});
