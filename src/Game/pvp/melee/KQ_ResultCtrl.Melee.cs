namespace Orvane.Game;

// The window over a melee field, where nothing is earned and no countdown revives.
public partial class KQ_ResultCtrl
{
    public IEnumerator OnFreefightExit(Callback? onFinish) => KQ_FreeFightResultCtrl.OnFreefightExit(onFinish);

    private void ShowMelee(string strKEY)
    {
        Hide(RewardLines);
        ShowKills(m_vBattleFieldCountLabel);
        ShowNote(strKEY, "content_melee");
    }
}
