namespace Orvane.Game;

/// <summary>
/// Button that accepts or refuses a challenge to a duel. The town sets its values when it shows the challenge.
/// </summary>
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
