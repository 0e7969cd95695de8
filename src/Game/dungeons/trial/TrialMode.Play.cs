namespace Orvane.Game;

internal sealed partial class TrialMode
{
    public override bool MarksTeams => false;
}
