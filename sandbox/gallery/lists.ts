import { Component } from '@angular/core';

@Component({ selector: 'app-gallery-lists', template: '' })
export default class GalleryLists {}
