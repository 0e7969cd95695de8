namespace Orvane.Game;

// The health of the four bosses of a live raid.
public partial class KQ_GamePanelCtrl
{
    /// <summary>Parent of the bosses' icons and gauges.</summary>
    public SceneObject? m_vRealTimeGauge;

    /// <summary>Icons of the four bosses.</summary>
    public Sprite?[]? m_vRealTimeRaidGaugeIcons;

    /// <summary>
    /// Gauges between the icons, by number of the boss. A gauge fills up while its boss loses health. The last boss has
    /// none.
    /// </summary>
    public Sprite?[]? m_vRealTimeRaidGauges;

    /// <summary>
    /// Colours of the icons: [0] while the boss is not fighting, [1] to [3] while the first, second or third boss is
    /// fighting. The icon of the last boss is then white.
    /// </summary>
    public Colour[] m_vRealTimeRaideIconColors = [];

    /// <summary>
    /// Shows how far the raid has come when a boss appears. All gauges before this boss are shown full, also to players
    /// who have just joined. Returns the gauge of this boss, which the caller connects with the boss's health.
    /// </summary>
    public virtual Sprite? ResetRealTimeRaidGauge(int iUnitID)
    {
        if (Mode is not LiveRaidMode)
            return null;

        m_vRealTimeGauge.OrNull()?.SetActive(true);
        int iBossIndex = KQ_PlayUI.RaidStepOf(iUnitID);
        if (iBossIndex < 0)
            return null;

        // The icon of the next boss is shown as well, if there is one.
        for (int i = 0; i <= iBossIndex + 1; i++)
            ShowRaidBossIcon(i, bIsFighting: i == iBossIndex);

        // A gauge fills up while its boss loses health.
        for (int i = 0; i <= iBossIndex; i++)
        {
            bool bIsDead = i < iBossIndex;
            var vGauge = m_vRealTimeRaidGauges.At(i).OrNull();
            vGauge?.Owner.SetActive(true);
            vGauge?.Fill = bIsDead ? 1 : 0;
        }

        return m_vRealTimeRaidGauges.At(iBossIndex);
    }

    private void ShowRaidBossIcon(int iBoss, bool bIsFighting)
    {
        var vIcon = m_vRealTimeRaidGaugeIcons.At(iBoss).OrNull();
        vIcon?.Owner.SetActive(true);

        int iColour = bIsFighting ? iBoss + 1 : 0;
        bool bHasColour = iColour < m_vRealTimeRaideIconColors.Length;
        vIcon?.Colour = bHasColour ? m_vRealTimeRaideIconColors[iColour] : Colour.White;
    }
}
