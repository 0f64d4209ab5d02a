/** Goes through the list, and empties it. One that fails doesn't keep the others from their turn. */
export function runEach<T>(items: T[], run: (item: T) => void): void {
  for (const item of items.splice(0)) {
    try {
      run(item);
    } catch (error) {
      reportError(error);
    }
  }
}
