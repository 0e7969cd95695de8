namespace Orvane.Game;

/// <summary>
/// Connection to the room of a stage, or to a channel of the town. Connects only on screens that are shared with other
/// players.
/// </summary>
public class KQ_GameSession : KQ_Session
{
    public override void OnCS_LEAVE_ACK(CS_LEAVE_ACK vMSG) => CurrentScreen.OrNull()?.OnCS_LEAVE_ACK(this, vMSG);

    public override void OnCS_OBJACT_LIST_ACK(CS_OBJACT_LIST_ACK vMSG) =>
        CurrentScreen.OrNull()?.OnCS_OBJACT_LIST_ACK(this, vMSG);

    public override void OnCS_DEFEND_ACK(CS_DEFEND_ACK vMSG) => CurrentScreen.OrNull()?.OnCS_DEFEND_ACK(this, vMSG);

    public override void SendCS_OBJACT_LIST_REQ() => new CS_OBJACT_LIST_REQ().Send(this);

    public override void Connect()
    {
        if (KQ_UIBase.a_bCanUseNET)
            base.Connect();
    }

    public override bool IsReady() => !KQ_UIBase.a_bCanUseNET || a_bReady;
}
