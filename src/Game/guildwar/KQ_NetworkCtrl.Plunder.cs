/*
 * Handles the reply to a request for a plunder room.
 */
namespace Orvane.Game;

public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_PLUNDER_ACK(KQ_Session? vHOST, CS_PLUNDER_ACK vMSG)
    {
        if (vHOST == null)
            return;
        if (vMSG.btResult == 0)
            MoveGameRoom(vMSG.nGroup, vMSG.nMapID, vMSG.strIP, vMSG.nPort);
        // Refusals are passed on too, so that the screen drops its pending callback.
        Screen.OrNone()?.OnPlunderReq(vMSG.btResult);
    }
}
