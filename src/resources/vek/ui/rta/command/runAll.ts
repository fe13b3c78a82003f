import type BaseCommand from "./BaseCommand";

/** All or none: if one fails, those before it are undone. A generator may make each command when its turn has come. */
export default function runAll(commands: Iterable<BaseCommand>): BaseCommand[] {
  const done: BaseCommand[] = [];
  try {
    for (const command of commands) {
      command.execute();
      done.push(command);
    }
  } catch (error) {
    for (const command of done.reverse()) command.undo();
    throw error;
  }
  return done;
}
