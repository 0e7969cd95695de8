namespace Orvane.Game;

// Messages about the buffs and the betting of a free fight.
public partial class KQ_NetworkCtrl
{
    /// <summary>The stage of a running free fight, or null on any other screen.</summary>
    private static KQ_PlayUI? FreeFight =>
        CurrentScreen is KQ_PlayUI { Mode: FreeFightMode { IsOver: false } } vStage ? vStage : null;

    public virtual void OnCS_MELEENOTICE_ACK(KQ_Session? vHOST, CS_MELEENOTICE_ACK vMSG) =>
        FreeFight.OrNull()?.FreeFightPreBuffNotice(vMSG);

    public virtual void OnCS_MELEEBUFF_ACK(KQ_Session? vHOST, CS_MELEEBUFF_ACK vMSG) =>
        FreeFight.OrNull()?.FreeFightOnBuff(vMSG);

    public virtual void OnCS_MELEEBETTING_ACK(KQ_Session? vHOST, CS_MELEEBETTING_ACK vMSG) =>
        FreeFight.OrNull()?.a_vGamePanel.OrNull()?.MeleeBuffBettingResult(vMSG);
}
