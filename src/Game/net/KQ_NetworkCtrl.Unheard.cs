namespace Orvane.Game;

// Messages of features that the game does not have yet: they are read and only logged. A feature moves its receivers to its own share.
public partial class KQ_NetworkCtrl
{
    // Guild wars
    public virtual void OnCS_GUILDBATTLEINFO_ACK(KQ_Session? vHOST, CS_GUILDBATTLEINFO_ACK vMSG) => Unheard(vMSG);

    public virtual void OnCS_TERRITORYEND_ACK(KQ_Session? vHOST, CS_TERRITORYEND_ACK vMSG) => Unheard(vMSG);

    public virtual void OnCS_PLUNDERPOINT_ACK(KQ_Session? vHOST, CS_PLUNDERPOINT_ACK vMSG) => Unheard(vMSG);

    public virtual void OnCS_PLUNDERRESULT_ACK(KQ_Session? vHOST, CS_PLUNDERRESULT_ACK vMSG) => Unheard(vMSG);

    public virtual void OnCS_PLUNDERREWARD_ACK(KQ_Session? vHOST, CS_PLUNDERREWARD_ACK vMSG) => Unheard(vMSG);

    private static void Unheard(CS_MESSAGE vMSG) => Log.Info($"The message {vMSG.Id} has no effect in this version");
}
