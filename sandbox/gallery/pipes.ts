import { Component } from '@angular/core';

@Component({ selector: 'app-gallery-pipes', template: '' })
export default class GalleryPipes {}
