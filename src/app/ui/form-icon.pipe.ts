import { inject, Pipe, type PipeTransform } from '@angular/core';
import { AppStore } from '../store/app-store';

/** The drawings that took the place of the pictures by which the server still names a form's icon. */
const vectorIcons: Partial<Record<string, string>> = {
  type_approval: 'form_icons/approval.svg',
  type_checkin: 'form_icons/login.svg',
  type_checkout: 'form_icons/check_out.svg',
  type_cleaning: 'form_icons/cleaning_services.svg',
  type_closing: 'form_icons/closing.svg',
  type_cooking: 'form_icons/skillet.svg',
  type_cooling: 'form_icons/mode_cool.svg',
  type_endofday: 'form_icons/closing.svg',
  type_environment: 'form_icons/eco.svg',
  type_goodsin: 'form_icons/trolley.svg',
  type_hazardanalysis: 'form_icons/breaking_news.svg',
  type_hazardoussubstance: 'form_icons/water_voc.svg',
  type_health_safety: 'form_icons/health_and_safety.svg',
  type_heating: 'form_icons/local_fire_department.svg',
  type_hygiene: 'form_icons/wash.svg',
  type_incident: 'form_icons/fmd_bad.svg',
  type_inspectionreporting: 'form_icons/inspection_reporting.svg',
  type_maintain: 'form_icons/handyman.svg',
  type_opening: 'form_icons/opening.svg',
  type_other: 'form_icons/pending.svg',
  type_permit: 'form_icons/permit.svg',
  type_pests: 'form_icons/pest_control_rodent.svg',
  type_sickness: 'form_icons/sick.svg',
  type_specialist: 'form_icons/kid_star.svg',
  type_task: 'form_icons/fact_check.svg',
  type_tempcheck: 'form_icons/temp_check.svg',
  type_train: 'form_icons/co_present.svg',
  type_transport: 'form_icons/local_shipping.svg',
  type_troubleshoot: 'form_icons/troubleshoot.svg',
  assignment: 'form_icons/assignment_late_inverse.svg',
};

/** The path of the drawing for a picture's path; a picture without one comes back without its ending. */
@Pipe({ name: 'formIconPngToSvgPipe' })
export class FormIconPngToSvgPipe implements PipeTransform {
  transform(path: string): string {
    if (path.endsWith('.svg')) return path;
    const bare = path
      .replace(/\.png$/, '')
      .replace(/_dark$/, '')
      .replace(/@3x$/, '');
    const baseStart = bare.lastIndexOf('/') + 1;
    const base = bare.slice(baseStart);
    return bare.slice(0, baseStart) + (Object.hasOwn(vectorIcons, base) ? vectorIcons[base] : base);
  }
}

/** The variant of a picture that stands out in the present theme: dark pictures are for the light one. */
@Pipe({ name: 'lightAndDarkIconPipe' })
export class LightAndDarkIconPipe implements PipeTransform {
  private readonly store = inject(AppStore);

  transform(name: string, forceDark = false): string {
    if (!name) return name;
    const isDarkPicture = name.endsWith('_dark.png');
    if (forceDark || this.store.getState().themeMode === 'light') {
      return isDarkPicture ? name : `${name.slice(0, -4)}_dark.png`;
    }
    return isDarkPicture ? name.replace(/_dark\.png$/, '.png') : name;
  }
}
