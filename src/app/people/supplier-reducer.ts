import type { SupplierType } from '../signin/organisation';
import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import type { RecordSave } from '../store/record-save';
import { upsert } from '../store/upsert';
import { DEFAULT_SUPPLIER_TYPES, type Supplier } from './supplier';

export interface SupplierState {
  /** Null until loaded. */
  supplierList: Supplier[] | null;
  loadingSupplierData: boolean;
  /** The supplier in the editor; null while its details load. */
  selectedSupplier: Supplier | null;
  supplierTypeList: SupplierType[];
  /** What became of the supplier that was sent to the server last. */
  supplierSave: RecordSave;
}

export const supplierReducer = combineReducers({
  supplierList: leafReducer<SupplierState['supplierList']>(null, {
    SUPPLIER_LIST_LOADED: (list, { supplierList }) => supplierList ?? list,
    SUPPLIER_SAVED: (list, { selectedSupplier }) =>
      selectedSupplier.supplierId > 0 ? upsert(list, 'supplierId', selectedSupplier).sort(compareName) : list,
    USER_LOGOUT: () => null,
  }),
  loadingSupplierData: leafReducer<SupplierState['loadingSupplierData']>(false, {
    SUPPLIER_LIST_LOAD: () => true,
    SUPPLIER_SELECT: () => true,
    SUPPLIER_LIST_LOADED: () => false,
    SUPPLIER_LIST_LOAD_ERROR: () => false,
    SUPPLIER_SELECTED: () => false,
    USER_LOGOUT: () => false,
  }),
  selectedSupplier: leafReducer<SupplierState['selectedSupplier']>(null, {
    SUPPLIER_SELECT: () => null,
    SUPPLIER_SELECTED: (_, { selectedSupplier }) => selectedSupplier,
    // while another one loads, its editor waits for that one
    SUPPLIER_SAVED: (held, { selectedSupplier }) => held && selectedSupplier,
    USER_LOGOUT: () => null,
  }),
  supplierTypeList: leafReducer<SupplierState['supplierTypeList']>(DEFAULT_SUPPLIER_TYPES, {
    SUPPLIER_TYPE_LIST_LOADED: (_, { supplierTypes }) => supplierTypes,
    ORGANISATION_DETAIL_LOADED: (types, { organisationDetails }) => organisationDetails.supplierTypes ?? types,
    USER_LOGOUT: () => DEFAULT_SUPPLIER_TYPES,
  }),
  supplierSave: leafReducer<SupplierState['supplierSave']>(null, {
    SUPPLIER_SAVE: () => 'saving',
    SUPPLIER_SAVED: () => 'saved',
    SUPPLIER_SAVE_ERROR: () => 'failed',
    USER_LOGOUT: () => null,
  }),
});

function compareName(a: Supplier, b: Supplier): number {
  return (a.name ?? '').localeCompare(b.name ?? '');
}
