namespace Orvane.Game;

// What screens ask of the tutorials. Without the overlay no tutorial is ever due, and none runs that could refuse the back key.
public partial class KQ_TutorialMGR
{
    public void BeginTutorial() { }
}
