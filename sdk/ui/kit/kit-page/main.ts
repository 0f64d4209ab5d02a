/*
 * Starts the kit page as an application of its own.
 */
import { bootstrapApplication } from '@angular/platform-browser';
import { KitPageComponent } from './kit-page.component';

// A failed start rejects the promise, which would otherwise go unhandled.
bootstrapApplication(KitPageComponent).catch((error) => console.error(error));
