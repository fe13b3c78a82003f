import getQUnit from "./getQUnit";
import PageObject from "./PageObject";

/** Registers a test whose body queues steps. It ends when they have run, and fails with the first that does. */
export default function pageObjectTest(
  name: string,
  body: (Given: PageObject, When: PageObject, Then: PageObject) => void,
): void {
  getQUnit().test(name, () => {
    try {
      body(PageObject.Given, PageObject.When, PageObject.Then);
    } catch (error) {
      // Half a test must not run as the beginning of the next.
      PageObject.clearQueue();
      throw error;
    }
    return PageObject.emptyQueue();
  });
}
