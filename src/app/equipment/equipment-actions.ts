import { inject, Injectable } from '@angular/core';
import type { Form } from '../forms/engine/form';
import type { FormRequest } from '../forms/engine/form-actions';
import { AppStore } from '../store/app-store';
import type { Equipment, EquipmentCategory, EquipmentSequence } from './equipment';

@Injectable({ providedIn: 'root' })
export class EquipmentActions {
  private readonly store = inject(AppStore);

  /** The first load after sign-in may take longer. */
  loadEquipmentList(organisationId: number, initialLoad = false) {
    return this.store.dispatch({ type: 'EQUIPMENT_LIST_LOAD', organisationId, initialLoad } as const);
  }

  /** Loads what the equipment questions of a form need; the form opens afterwards. */
  loadEquipmentListForForm(
    organisationId: number,
    selectedForm: Form,
    hasSequenceQuestion: boolean,
    request: FormRequest,
  ) {
    return {
      ...request,
      type: 'EQUIPMENT_LIST_LOAD_FOR_FORM',
      organisationId,
      selectedForm,
      hasSequenceQuestion,
    } as const;
  }

  equipmentListLoaded(equipments: Equipment[]) {
    return this.store.dispatch(this.equipmentListLoadedFromEpic(equipments));
  }

  equipmentListLoadedFromEpic(equipments: Equipment[]) {
    return { type: 'EQUIPMENT_LIST_LOADED', equipments } as const;
  }

  equipmentListLoadedForDashboard(equipments: Equipment[]) {
    return { type: 'EQUIPMENT_LIST_LOADED_FOR_DASHBOARD', equipments } as const;
  }

  equipmentListLoadError(message: string) {
    return this.store.dispatch(this.equipmentListLoadErrorFromEpic(message));
  }

  equipmentListLoadErrorFromEpic(message: string) {
    return { type: 'EQUIPMENT_LIST_LOAD_ERROR', message } as const;
  }

  activateEquipmentSensor(plantId: number) {
    return this.store.dispatch({ type: 'EQUIPMENT_ACTIVATE_SENSOR', plantId, sensorActive: true } as const);
  }

  equipmentSensorActivated(plantDetail: Equipment) {
    return { type: 'EQUIPMENT_ACTIVATED_SENSOR', plantDetail } as const;
  }

  equipmentSensorActivateError(message: string) {
    return { type: 'EQUIPMENT_ACTIVATE_SENSOR_ERROR', message } as const;
  }

  deactivateEquipmentSensor(plantId: number) {
    return this.store.dispatch({ type: 'EQUIPMENT_DEACTIVATE_SENSOR', plantId, sensorActive: false } as const);
  }

  equipmentSensorDeactivated(plantDetail: Equipment) {
    return { type: 'EQUIPMENT_DEACTIVATED_SENSOR', plantDetail } as const;
  }

  equipmentSensorDeactivateError(message: string) {
    return { type: 'EQUIPMENT_DEACTIVATE_SENSOR_ERROR', message } as const;
  }

  /** Makes the item the edited one, freshly loaded when it is a saved one. */
  editEquipment(equipment: Equipment) {
    return this.store.dispatch({ type: 'EQUIPMENT_EDIT_EQUIPMENT', equipment } as const);
  }

  saveEquipment(equipment: Equipment) {
    return this.store.dispatch({ type: 'EQUIPMENT_SAVE_EQUIPMENT', equipment } as const);
  }

  equipmentSavedOrLoaded(equipment: Equipment, saved = false) {
    return { type: 'EQUIPMENT_SAVED_OR_LOADED', equipment, saved } as const;
  }

  equipmentSavedOrLoadedDispatch(equipment: Equipment, saved = false) {
    return this.store.dispatch(this.equipmentSavedOrLoaded(equipment, saved));
  }

  equipmentError(message: string) {
    return { type: 'EQUIPMENT_ERROR', message } as const;
  }

  loadEquipmentCategoryList() {
    return this.store.dispatch({ type: 'EQUIPMENT_CATEGORY_LIST_LOAD' } as const);
  }

  equipmentCategoryListLoaded(equipmentCategoryList: EquipmentCategory[]) {
    return { type: 'EQUIPMENT_CATEGORY_LIST_LOADED', equipmentCategoryList } as const;
  }

  equipmentCategoryListLoadError(message: string) {
    return { type: 'EQUIPMENT_CATEGORY_LIST_LOAD_ERROR', message } as const;
  }

  loadEquipmentSequenceList() {
    return this.store.dispatch({ type: 'EQUIPMENT_SEQUENCE_LIST_LOAD' } as const);
  }

  equipmentSequenceListLoaded(equipmentSequenceList: EquipmentSequence[]) {
    return this.store.dispatch(this.equipmentSequenceListLoadedFromEpic(equipmentSequenceList));
  }

  equipmentSequenceListLoadedFromEpic(equipmentSequenceList: EquipmentSequence[]) {
    return { type: 'EQUIPMENT_SEQUENCE_LIST_LOADED', equipmentSequenceList } as const;
  }

  equipmentSequenceListLoadError(message: string) {
    return { type: 'EQUIPMENT_SEQUENCE_LIST_LOAD_ERROR', message } as const;
  }
}
