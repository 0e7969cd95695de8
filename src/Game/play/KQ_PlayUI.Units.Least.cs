namespace Orvane.Game;

// What a dying character tells its stage.
public partial class KQ_PlayUI
{
    [NotContent]
    public bool a_bPvpWinFlag { get; set; }

    public void NotifyList(KQ_NotifyType eType, long lUserID, long lHostID, bool bMercenarySkill) { }
}
