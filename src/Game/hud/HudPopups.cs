namespace Orvane.Game;

// What every screen asks of the popups of the top bar and the stage panel. A class stays abstract until its popup and template are built.

