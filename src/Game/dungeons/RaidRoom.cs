namespace Orvane.Game;

// What the sessions ask of the room in which a real-time raid gathers. A class stays abstract until its scene or template is built.

/// <summary>The controller of the room.</summary>
public abstract partial class KQ_RealTimeRaidUI : KQ_UIBaseMMO
{
    public abstract KQ_RealTimeRaidInviteCtrl? a_vRealTimeRaidInviteCtrl { get; }
}

/// <summary>Those who can be invited into the room.</summary>
public abstract partial class KQ_RealTimeRaidInviteCtrl : KQ_SimpleComp
{
    public abstract void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG);
}

/// <summary>Holds the raid back until all have arrived.</summary>
public abstract partial class KQ_RealTimeRaidReadyCtrl : KQ_SimpleComp
{
    public abstract void ResetCTRL(float fRemainTime);
}
