/*
 * Maps addresses to pages. One parent route resolves the widget's configuration before its
 * component is created, and its children choose between the viewer and the error page inside it.
 */
import { NgModule } from '@angular/core';
import { RouterModule, Routes } from '@angular/router';
import { environment } from '../../shell/environment/environment';
import { WidgetUrlConfigResolver } from '../../shell/url/widget-url-config.resolver';
import { ErrorPageComponent } from '../../ui/error-page/error-page.component';
import { ViewPageComponent } from '../../view/view-page/view-page.component';
import { WidgetMasterComponent } from '../widget-master/widget-master.component';

/**
 * The router takes the first route that matches, so '**' has to stay last.
 */
export const appRoutes: Routes = [
  {
    path: '',
    component: WidgetMasterComponent,
    resolve: { widgetUrlConfig: WidgetUrlConfigResolver },
    children: [
      { path: '', pathMatch: 'full', component: ViewPageComponent },
      { path: 'error', component: ErrorPageComponent },
      { path: '**', component: ErrorPageComponent },
    ],
  },
];

/**
 * Offline, the route stands behind the '#'.
 */
@NgModule({
  imports: [RouterModule.forRoot(appRoutes, { useHash: environment.offline })],
  exports: [RouterModule],
  providers: [WidgetUrlConfigResolver],
})
export class AppRoutingModule {}
