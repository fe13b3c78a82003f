export default {
  /** Deletes all files in and below a folder. */
  async cleanFolder(folder: string): Promise<void> {
    const paths = await container.files.list(folder);
    await Promise.all(paths.map((path) => container.files.remove(path)));
  },
};
