namespace Orvane.Game;

/// <summary>One answer to a challenge. The town fills it in when it shows the request.</summary>
public class KQ_RTDuelAcceptCtrl : KQ_CompBase
{
    [NotContent]
    public byte a_btResult { get; set; }

    [NotContent]
    public long a_lTargetID { get; set; }

    [NotContent]
    public int a_iStageID { get; set; }

    [Irreversible]
    public void SendAction() =>
        (KQ_UIBase.a_vCurrentUI as KQ_SquareUI).OrNull()?.AcceptRTDuelInvite(a_btResult, a_lTargetID, a_iStageID);
}
