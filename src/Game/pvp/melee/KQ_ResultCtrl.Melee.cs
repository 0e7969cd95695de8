namespace Orvane.Game;

// The window over a melee field, where nothing is earned and no countdown revives.
public partial class KQ_ResultCtrl
{
    public IEnumerator OnFreefightExit(Callback? onFinish) => KQ_FreeFightResultCtrl.OnFreefightExit(onFinish);

    internal void ShowMelee(string strKEY)
    {
        Hide(RewardLines);
        ShowKills(m_vBattleFieldCountLabel.At(0), static vChar => vChar.a_iKILL);
        ShowNote(strKEY, "content_melee");
    }
}
