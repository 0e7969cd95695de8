namespace Orvane.Game;

public partial class KQ_NetworkCtrl
{
    /// <summary>Called when the service has started or ended a bonus event.</summary>
    public virtual void OnCS_EVENT_ACK(KQ_Session? vHOST, CS_EVENT_ACK vMSG)
    {
        // Without a session, the message came from a replaced connection.
        if (vHOST == null)
            return;

        KQ_EventMGR.a_inst.RecvEventData(
            vMSG.iID,
            vMSG.btType,
            vMSG.btTarget,
            vMSG.iValue,
            vMSG.bEnable,
            vMSG.dDuration
        );
    }

    public virtual void OnCS_ENABLEEVENT_ACK(KQ_Session? vHOST, CS_ENABLEEVENT_ACK vMSG)
    {
        if (vHOST != null)
            KQ_EventMGR.a_inst.InitEventData(vMSG.iID, vMSG.btType, vMSG.btTarget, vMSG.iValue, vMSG.dDuration);
    }
}
