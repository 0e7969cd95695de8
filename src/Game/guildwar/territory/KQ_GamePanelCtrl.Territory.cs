namespace Orvane.Game;

// The player's points in a territory battle.
public partial class KQ_GamePanelCtrl
{
    public Label? m_vPlayerPointLabel;

    /// <summary>The points that the label shows, or -1 before the first time.</summary>
    private long m_lShownTerritoryPoint = -1;

    public virtual void ShowPlayerPointLabel(bool bShow) => m_vPlayerPointLabel.OrNull()?.Owner.SetActive(bShow);

    /// <summary>
    /// Shows the hero's points. Runs in every frame, but only updates the label when the points have changed.
    /// </summary>
    public virtual void UpdateTerritoryPlayerPoint()
    {
        var vHero = Account.GetCharacterDB();
        if (vHero == null || vHero.a_lTerritoryPoint == m_lShownTerritoryPoint)
            return;

        m_lShownTerritoryPoint = vHero.a_lTerritoryPoint;
        ResetFormatKEY(m_vPlayerPointLabel, "text_key_ui_format_territory_point", m_lShownTerritoryPoint);
    }
}
