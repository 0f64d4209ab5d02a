/*
 * Lets templates decode titles through TextUtils.normalize; null and undefined give an empty
 * string.
 */
import { Pipe, PipeTransform } from '@angular/core';
import { TextUtils } from './text-utils';

@Pipe({ name: 'textNormalize' })
export class TextNormalizePipe implements PipeTransform {
  transform(text: string | null | undefined): string {
    return TextUtils.normalize(text);
  }
}
