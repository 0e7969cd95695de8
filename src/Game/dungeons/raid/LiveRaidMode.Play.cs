/*
 * Overrides two of the mode's properties with constants, independent of any raid state.
 */
namespace Orvane.Game;

internal sealed partial class LiveRaidMode
{
    public override bool MeetsPlayers => true;

    public override bool ShowsOwnPlate => false;
}
