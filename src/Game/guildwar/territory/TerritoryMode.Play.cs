namespace Orvane.Game;

internal sealed partial class TerritoryMode
{
    public override bool MarksTeams => false;

    public override bool ShowsOwnPlate => true;
}
