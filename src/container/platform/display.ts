export const printer = {
  isAvailable(answer: (available: boolean) => void): void {
    queueMicrotask(() => answer(typeof window.print === "function"));
  },

  /** A browser prints the page on show, whatever address is named; the job takes its name from the page's title. */
  print(_address?: string | null, jobName?: string | null): void {
    const { title } = document;
    document.title = jobName || title;
    window.print();
    document.title = title;
  },
};

export const orientation = {
  /** Browsers grant this only to installed or full-screen apps; elsewhere the screen stays free. */
  lock(to: "portrait" | "landscape"): void {
    const screenOrientation: ScreenOrientation & { lock?(to: string): Promise<void> } = screen.orientation;
    void Promise.allSettled([screenOrientation.lock?.(to)]);
  },

  unlock(): void {
    void Promise.allSettled([(async () => screen.orientation.unlock())()]);
  },
};
