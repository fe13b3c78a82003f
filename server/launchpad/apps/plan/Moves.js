// Stores where jobs have been moved to, and tells what has become of those that could not be.
vek.ui.define([], () => {
  const RETRY = 3000;
  /** Who waits longer for an answer may wait in vain. */
  const PATIENCE = 10_000;
  const wait = (time) => new Promise((resolve) => setTimeout(resolve, time));
  const isSame = (place, job) =>
    Object.keys(place).every((name) => +place[name] === +job[name] || place[name] === job[name]);
  /** Else the service has given its word. */
  const isUnreachable = ({ statusCode }) => !(statusCode >= 400) || [502, 503, 504].includes(Number(statusCode));
  /** Somebody else has deleted the job, or has moved it. */
  const isOutdated = ({ statusCode }) => [404, 410, 412].includes(Number(statusCode));

  const tellMoved = (name) => `Somebody else has moved ${name} meanwhile. You now see where it is.`;

  function reasonIn({ responseText }) {
    try {
      return JSON.parse(responseText).error.message.value;
    } catch {
      return ""; // Whoever answers so is not the service.
    }
  }

  return class Moves {
    #model;
    #tell;
    /**
     * By the jobs' keys: the places that have yet to be stored, each with what its job is called, the places that were sent
     * and may be stored, since no answer has come, and all places where the planner has had the job since it was stored.
     */
    #wanted = new Map();
    #isSending = false;
    /** The links lead to other machines than those that are known. */
    #hasChangedMachines = false;
    #isOffline = false;

    /** @param tell Shows the user a text. */
    constructor(model, tell) {
      this.#model = model;
      this.#tell = tell;
      // Each by itself: a refusal must not take another job along.
      model.setDeferredGroups(["moves"]);
      model.setChangeGroups({ Job: { groupId: "moves", single: true } });
      // What is read knows nothing of the moves that wait.
      model.attachRequestCompleted(() => {
        this.#noticeOthers();
        this.#arrange([...this.#wanted.keys()]);
      });
    }

    /** @param place The job's times and its machine, whether they are others or not. */
    move(job, place) {
      const key = this.#model.createKey("Jobs", job);
      const pick = (stored) => Object.fromEntries(Object.keys(place).map((property) => [property, stored?.[property]]));
      const start = () => ({ name: this.#describe(key), unanswered: [], own: [pick(this.#stored(key))] });
      const { name, unanswered, own } = this.#wanted.get(key) ?? start();
      own.push(place);
      for (const [property, value] of Object.entries(place)) this.#model.setProperty(`/${key}/${property}`, value);
      this.#wanted.set(key, { name, place, unanswered, own });
      this.#arrange([key]);
      this.#send();
    }

    /**
     * Has each row show the jobs that are on its machine by now. The model itself learns of that only when it reads the row
     * again.
     * @param keys The jobs that may be new to their machines.
     */
    #arrange(keys) {
      const machineOf = (key) =>
        this.#wanted.get(key)?.place.resourceId ?? this.#model.getProperty(`/${key}/resourceId`);
      const rows = Object.entries(this.#model.getData()).filter(([path]) => path.startsWith("Resources("));
      let hasChanged = false;
      for (const [path, { id }] of rows) {
        const jobs = this.#model.getProperty(`/${path}/jobs`) ?? [];
        const present = new Set([...jobs, ...keys].filter((key) => machineOf(key) === id));
        if (present.size === jobs.length && jobs.every((key) => present.has(key))) continue;
        jobs.splice(0, jobs.length, ...present);
        hasChanged = true;
      }
      if (hasChanged) this.#model.checkUpdate(true);
    }

    /**
     * A colleague's machine and the planner's days would make a place that nobody has meant. So a move ends as soon as it is
     * known that somebody else has moved the job.
     */
    #noticeOthers() {
      for (const [key, { name, own }] of this.#wanted) {
        const stored = this.#stored(key);
        if (!stored || own.some((place) => isSame(place, stored))) continue;
        this.#forget(key);
        this.#isOffline = false;
        this.#hasChangedMachines = true;
        this.#tell(tellMoved(name));
      }
    }

    /** One after the other: what is moved on while it waits is sent as it is then. */
    async #send() {
      if (this.#isSending) return;
      this.#isSending = true;
      // Those that are moved together go together.
      await undefined;
      while (this.#wanted.size && !this.#model.bDestroyed) {
        const sent = [...this.#wanted];
        this.#hasChangedMachines ||= sent.some(
          ([key, { place }]) => place.resourceId !== this.#stored(key)?.resourceId,
        );
        const failureOf = await this.#receive(this.#submit(), () => {
          const [next] = this.#wanted.values();
          return next && `${next.name} is moved`;
        });
        let waiting;
        for (const [key, move] of sent) {
          // Its end has been told.
          if (this.#wanted.get(key)?.own !== move.own) continue;
          const isLast = this.#wanted.get(key) === move;
          // After a lost answer the model reads a job first, and may find that nothing is left to send.
          const isElsewhere = isLast && !isSame(move.place, this.#stored(key) ?? {});
          const failure = failureOf(key) ?? (isElsewhere ? { statusCode: 412 } : undefined);
          if (failure && isUnreachable(failure)) {
            move.unanswered.push(move.place);
            waiting ??= move;
            continue;
          }
          this.#isOffline = false;
          if (failure && (isLast || isOutdated(failure))) await this.#giveUp(key, failure);
          else if (isLast) this.#wanted.delete(key);
          this.#hasChangedMachines ||= Boolean(failure);
        }
        if (waiting) await this.#waitForLine(`${waiting.name} is moved`);
      }
      this.#isSending = false;
      if (!this.#hasChangedMachines) return;
      this.#hasChangedMachines = false;
      this.#model.refresh();
    }

    /** @returns What tells why a job's move was not carried out, if so. */
    async #submit() {
      const failures = new Map();
      let whole;
      const note = (event) => {
        const { url, method, success, response } = event.getParameters();
        if (method !== "GET") failures.set(url, success ? undefined : (response ?? {}));
      };
      const error = (failure) => {
        whole = failure ?? {};
      };
      this.#model.attachRequestCompleted(note);
      await this.#model.submitChanges({ error }).completed;
      this.#model.detachRequestCompleted(note);
      // The whole has failed, too, if one job's move could not even leave.
      return (key) => (failures.has(key) ? failures.get(key) : whole);
    }

    /**
     * All later moves wait for an answer, too, and look as if they were stored.
     * @param describe Gives what happens once there is a connection; nothing if nobody waits for it any more.
     */
    async #receive(answer, describe) {
      const timer = setTimeout(() => {
        const promise = !this.#model.bDestroyed && describe();
        if (promise) this.#tellOffline(promise);
      }, PATIENCE);
      const received = await answer;
      clearTimeout(timer);
      return received;
    }

    #tellOffline(promise) {
      if (!this.#isOffline) this.#tell(`There is no connection. ${promise} as soon as there is one.`);
      this.#isOffline = true;
    }

    /**
     * The answer may have been lost on its way; the next attempt finds out whether it has been carried out.
     * @param promise What happens once there is a connection.
     */
    async #waitForLine(promise) {
      this.#tellOffline(promise);
      await wait(RETRY);
    }

    /** The job goes to where it is stored by now, also if it has been moved on meanwhile: nobody knew where it was. */
    async #giveUp(key, failure) {
      const stored = await this.#read(key, isOutdated(failure));
      if (!this.#wanted.has(key)) return;
      const { name, place, unanswered } = this.#wanted.get(key);
      // It is the planner's own move that was in the way of the next one.
      if (stored && isOutdated(failure) && unanswered.splice(0).some((one) => isSame(one, stored))) return;
      this.#forget(key);
      if (!stored) this.#tell(`Somebody else has deleted ${name}.`);
      else if (isSame(place, stored)) return;
      else if (isOutdated(failure)) this.#tell(tellMoved(name));
      else this.#tell(`${name} could not be moved. ${reasonIn(failure)}`.trim());
    }

    #forget(key) {
      this.#wanted.delete(key);
      this.#model.resetChanges([`/${key}`]);
      this.#arrange([key]);
    }

    /**
     * @param isElsewhere Whether the place that the model knows is an old one.
     * @returns The job as it is stored; nothing if it has been deleted.
     */
    async #read(key, isElsewhere) {
      for (;;) {
        const answer = new Promise((resolve) =>
          this.#model.read(`/${key}`, {
            success: (job) => resolve([job]),
            error: (error) => resolve([undefined, error]),
          }),
        );
        const describe = () => this.#wanted.has(key) && `The place of ${this.#wanted.get(key).name} is shown`;
        const [stored, failure] = await this.#receive(answer, describe);
        if (stored || isOutdated(failure)) this.#isOffline = false;
        if (stored || isOutdated(failure) || !this.#wanted.has(key)) return stored;
        if (!isElsewhere && !this.#wanted.get(key).unanswered.length) return this.#stored(key);
        await this.#waitForLine(describe());
      }
    }

    /** As far as the model knows. */
    #stored(key) {
      return this.#model.getOriginalProperty(`/${key}`);
    }

    /** Several jobs of an order have the same name. */
    #describe(key) {
      const { name, resourceId } = this.#stored(key) ?? {};
      return `"${name}" on ${this.#model.getProperty(`/Resources('${resourceId}')/name`)}`;
    }
  };
});
