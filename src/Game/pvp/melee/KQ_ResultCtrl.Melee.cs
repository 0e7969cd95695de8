namespace Orvane.Game;

// The result window in the melee. Heroes earn nothing there and are revived without a countdown.
public partial class KQ_ResultCtrl
{
    public IEnumerator OnFreefightExit(Callback? onFinish) => KQ_FreeFightResultCtrl.OnFreefightExit(onFinish);

    /// <summary>Shows the number of kills and a note.</summary>
    internal void ShowMelee(string strKEY)
    {
        Hide(RewardLines);
        ShowKills(m_vBattleFieldCountLabel.At(0), static vChar => vChar.a_iKILL);
        ShowNote(strKEY, "content_melee");
    }
}
