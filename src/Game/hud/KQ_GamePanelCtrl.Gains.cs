namespace Orvane.Game;

// How long the run has lasted, and how much of what it has earned the service does not know yet.
public partial class KQ_GamePanelCtrl
{
    private long m_lSavedExp;
    private long m_lSavedGold;

    /// <summary>The seconds played.</summary>
    public float a_fTimer { get; private set; }

    private static KQ_CharacterDB? Earner => KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetCharacterDB();

    public void UpdateTimer() => a_fTimer += Time.Delta;

    /// <summary>The totals of this run that the room has confirmed.</summary>
    public void SetSavedResource(long lExp, long lGold) => (m_lSavedExp, m_lSavedGold) = (lExp, lGold);

    public long GetNotSavedExp() => Math.Max(0, (Earner?.GetTotalStageExp() ?? 0) - m_lSavedExp);

    public long GetNotSavedGold() => Math.Max(0, (Earner?.GetTotalStageGold() ?? 0) - m_lSavedGold);
}
