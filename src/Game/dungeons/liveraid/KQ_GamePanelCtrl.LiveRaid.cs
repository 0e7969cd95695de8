namespace Orvane.Game;

// The phases of a real-time raid.
public partial class KQ_GamePanelCtrl
{
    /// <summary>The frame of a real-time raid's phases.</summary>
    public SceneObject? m_vRealTimeGauge;

    /// <summary>One for each of its four bosses.</summary>
    public Sprite?[]? m_vRealTimeRaidGaugeIcons;

    /// <summary>The three stretches between them.</summary>
    public Sprite?[]? m_vRealTimeRaidGauges;

    /// <summary>Of an icon at rest, and of the first three while their boss is being fought.</summary>
    public Colour[] m_vRealTimeRaideIconColors = [];

    /// <summary>
    /// Shows the raid as far as that boss, also to a member who has missed the earlier ones, and gives the segment that
    /// his life fills.
    /// </summary>
    public virtual Sprite? ResetRealTimeRaidGauge(int iUnitID)
    {
        if (Mode is not LiveRaidMode)
            return null;

        m_vRealTimeGauge.OrNull()?.SetActive(true);
        var iPhase = KQ_PlayUI.RaidStepOf(iUnitID);
        for (var i = 0; iPhase >= 0 && i <= iPhase + 1; i++)
        {
            var iColour = i == iPhase ? i + 1 : 0;
            m_vRealTimeRaidGaugeIcons.At(i).OrNull()?.Owner.SetActive(true);
            m_vRealTimeRaidGaugeIcons
                .At(i)
                .OrNull()
                ?.Colour =
                    iColour < m_vRealTimeRaideIconColors.Length ? m_vRealTimeRaideIconColors[iColour] : Colour.White;
            if (i <= iPhase && m_vRealTimeRaidGauges.At(i).OrNull() is { } vSegment)
            {
                vSegment.Owner.SetActive(true);
                vSegment.Fill = i < iPhase ? 1 : 0;
            }
        }

        return m_vRealTimeRaidGauges.At(iPhase);
    }
}
