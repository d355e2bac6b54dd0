/** Random actions on the UI kit's lists, popups and forms, against plain models of them. */
import { repeatTests } from '../support/repeat-tests';

repeatTests(100, 'tessel/bindings/random-');
