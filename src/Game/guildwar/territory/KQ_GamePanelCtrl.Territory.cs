namespace Orvane.Game;

// The points of a territory battle.
public partial class KQ_GamePanelCtrl
{
    public Label? m_vPlayerPointLabel;

    private long m_lShownTerritoryPoint = -1;

    public virtual void ShowPlayerPointLabel(bool bShow) => m_vPlayerPointLabel.OrNull()?.Owner.SetActive(bShow);

    public virtual void UpdateTerritoryPlayerPoint()
    {
        if (Account.GetCharacterDB() is { } vDB && vDB.a_lTerritoryPoint != m_lShownTerritoryPoint)
        {
            ResetFormatKEY(
                m_vPlayerPointLabel,
                "text_key_ui_format_territory_point",
                m_lShownTerritoryPoint = vDB.a_lTerritoryPoint
            );
        }
    }
}
