import { Pipe, PipeTransform } from '@angular/core';

/** Turns an id of the content into one that any attribute can hold. */
@Pipe({ name: 'elementID' })
export class ElementIdPipe implements PipeTransform {
  transform(id: unknown): string {
    return `${id ?? ''}`.replace(/\W/g, '_');
  }
}
