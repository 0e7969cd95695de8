namespace Orvane.Game;

// What every screen asks of the town's popups. A class stays abstract until its popup and template are built.

/// <summary>The list of the town's channels.</summary>
public abstract partial class KQ_ChannelChangeCtrl : KQ_SimpleComp
{
    public abstract void ResetChannelCtrl(CS_GAMEROOMLIST_ACK vRecord, int iCurrentGroupID);
}
