import getQUnit from "./getQUnit";
import PageObject from "./PageObject";

/** The longest time, in milliseconds, that a browser's timer can wait. */
const FOR_EVER = 2 ** 31 - 1;

/** Registers a test whose body queues steps. It ends when they have run, and fails with the first that does. */
export default function pageObjectTest(
  name: string,
  body: (Given: PageObject, When: PageObject, Then: PageObject) => void,
): void {
  getQUnit().test(name, (assert) => {
    // Each wait has a limit of its own. A test that was cut off before that would run on into the next one.
    assert.timeout(FOR_EVER);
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
