/*
 * Registers Angular's formatting data for the supported languages other than English as soon as it
 * is imported.
 */
import { registerLocaleData } from '@angular/common';
import de from '@angular/common/locales/de';
import es from '@angular/common/locales/es';
import fr from '@angular/common/locales/fr';
import it from '@angular/common/locales/it';
import ja from '@angular/common/locales/ja';
import pt from '@angular/common/locales/pt-PT';
import zh from '@angular/common/locales/zh';

// `de-DE` finds its data under the parent `de`. Portuguese comes from `pt-PT`, since Angular's
// plain `pt` is Brazilian.
for (const data of [es, zh, fr, de, it, ja, pt]) registerLocaleData(data);
