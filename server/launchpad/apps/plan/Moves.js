// Stores where jobs have been moved to, and tells what has become of those that could not be.
vek.ui.define([], () => {
  const RETRY = 3000;
  const wait = (time) => new Promise((resolve) => setTimeout(resolve, time));
  const isSame = (one, other) =>
    Object.keys(one).every((name) => +one[name] === +other[name] || one[name] === other[name]);

  return class Moves {
    #model;
    #tell;
    /** The edits that have yet to be stored, by the keys of their jobs. */
    #wanted = new Map();
    #isSending = false;
    #isOffline = false;

    /** @param tell Shows the user a text. */
    constructor(model, tell) {
      this.#model = model;
      this.#tell = tell;
      // Each by itself: a refusal must not take another job along.
      model.setDeferredGroups(["moves"]);
      model.setChangeGroups({ Job: { groupId: "moves", single: true } });
    }

    /** @param changes The job's new times, and its machine if that is another. */
    move(job, changes) {
      const key = this.#model.createKey("Jobs", job);
      for (const [name, value] of Object.entries(changes)) this.#model.setProperty(`/${key}/${name}`, value);
      this.#wanted.set(key, { ...this.#wanted.get(key), ...changes });
      this.#send();
    }

    /** One after the other: what is moved on while it waits is sent as it is then. */
    async #send() {
      if (this.#isSending) return;
      this.#isSending = true;
      let hasChangedMachines = false;
      // Those that are moved together go together.
      await undefined;
      while (this.#wanted.size && !this.#model.bDestroyed) {
        const sent = [...this.#wanted];
        const failureOf = await this.#submit();
        for (const [key, move] of sent) {
          if (this.#wanted.get(key) !== move) continue;
          const failure = failureOf(key);
          if (failure && !(Number(failure.statusCode) >= 400)) {
            await this.#waitForLine(key);
            continue;
          }
          this.#wanted.delete(key);
          this.#isOffline = false;
          hasChangedMachines ||= "resourceId" in move;
          if (failure) await this.#giveUp(key, move, failure);
        }
      }
      this.#isSending = false;
      // The machines' lists of jobs are others now.
      if (hasChangedMachines) this.#model.refresh();
    }

    /** @returns What tells why a job's move was not carried out, if so. */
    async #submit() {
      const failures = new Map();
      let whole;
      const note = (event) => {
        const { url, method, response } = event.getParameters();
        if (method !== "GET") failures.set(url, response ?? {});
      };
      const error = (failure) => {
        whole = failure ?? {};
      };
      this.#model.attachRequestFailed(note);
      await this.#model.submitChanges({ error }).completed;
      this.#model.detachRequestFailed(note);
      return (key) => failures.get(key) ?? whole;
    }

    /** The answer may have been lost on its way; the next attempt finds out whether it has been carried out. */
    async #waitForLine(key) {
      if (!this.#isOffline)
        this.#tell(`There is no connection. ${this.#describe(key)} is moved as soon as there is one.`);
      this.#isOffline = true;
      await wait(RETRY);
    }

    /** The job goes to where it is stored by now. */
    async #giveUp(key, move, { statusCode, message }) {
      const model = this.#model;
      const name = this.#describe(key);
      model.resetChanges([`/${key}`]);
      const [stored, error] = await new Promise((resolve) =>
        model.read(`/${key}`, {
          success: (data) => resolve([data]),
          error: (failure) => resolve([undefined, failure]),
        }),
      );
      if (stored && isSame(move, stored)) return;
      if (Number(error?.statusCode) === 404) {
        this.#tell(`Somebody else has deleted ${name}.`);
        model.refresh();
      } else if (Number(statusCode) === 412) {
        this.#tell(`Somebody else has moved ${name} meanwhile. You now see where it is.`);
      } else {
        this.#tell(`${name} could not be moved. ${message ?? ""}`.trim());
      }
    }

    /** Several jobs of an order have the same name. */
    #describe(key) {
      const { name, resourceId } = this.#model.getOriginalProperty(`/${key}`) ?? {};
      return `"${name}" on ${this.#model.getProperty(`/Resources('${resourceId}')/name`)}`;
    }
  };
});
