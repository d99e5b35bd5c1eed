/** Sets the fields of a model under construction; an undefined one keeps the value it has. */
export function assignGiven<T extends object>(model: T, ...sources: Partial<T>[]): void {
  for (const fields of sources) {
    for (const key in fields) {
      if (fields[key] !== undefined) model[key] = fields[key] as T[typeof key];
    }
  }
}
