namespace Orvane.Game;

// The window over a melee field, where nothing is earned and no countdown revives.
public partial class KQ_ResultCtrl
{
    /// <summary>Stands with the field's emblem where other stages have their rewards.</summary>
    public Label? m_vMeleeNote;

    public IEnumerator OnFreefightExit(Callback? onFinish) => KQ_FreeFightResultCtrl.OnFreefightExit(onFinish);

    private void ShowMelee(string strKEY)
    {
        Hide(RewardLines);
        ShowKills(m_vBattleFieldCountLabel);
        Show(m_vMeleeNote);
        ResetFormatKEY(m_vMeleeNote, strKEY);
    }
}
