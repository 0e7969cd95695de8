namespace Orvane.Game;

// The cards, the king and the bets of a free fight.
public partial class KQ_NetworkCtrl
{
    private static KQ_PlayUI? FreeFight =>
        CurrentScreen is KQ_PlayUI { Mode: FreeFightMode { IsOver: false } } vStage ? vStage : null;

    public virtual void OnCS_MELEENOTICE_ACK(KQ_Session? vHOST, CS_MELEENOTICE_ACK vMSG) =>
        FreeFight.OrNull()?.FreeFightPreBuffNotice(vMSG);

    public virtual void OnCS_MELEEBUFF_ACK(KQ_Session? vHOST, CS_MELEEBUFF_ACK vMSG) =>
        FreeFight.OrNull()?.FreeFightOnBuff(vMSG);

    public virtual void OnCS_MELEEBETTING_ACK(KQ_Session? vHOST, CS_MELEEBETTING_ACK vMSG) =>
        FreeFight.OrNull()?.a_vGamePanel.OrNull()?.MeleeBuffBettingResult(vMSG);
}
