/** Random presses on everything that any window shows, for every kind of player. */
import { repeatTests } from '../support/repeat-tests';

repeatTests(30, '--project', 'e2e', 'tests/presses');
