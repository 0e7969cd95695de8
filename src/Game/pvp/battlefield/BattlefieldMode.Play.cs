namespace Orvane.Game;

internal sealed partial class BattlefieldMode
{
    public override bool TeamsMeet => true;
}
