export class Reset {
  static readonly type = '[Gallery] Reset';
}
