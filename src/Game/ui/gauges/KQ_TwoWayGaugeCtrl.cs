using System.Diagnostics.CodeAnalysis;

namespace Orvane.Game;

/// <summary>
/// Turns a gauge into a tug of war between two teams, with the player's own team always on the first side.
/// </summary>
public class KQ_TwoWayGaugeCtrl : KQ_SimpleComp
{
    private const int Teams = 2;

    // PERF: set at every hit, so the texts are made once.
    private static readonly IReadOnlyList<string> Percentages =
    [
        .. Enumerable.Range(0, 101).Select(iPercent => $"{iPercent:#}%"),
    ];

    /// <summary>The bar, which is turned for the player's team.</summary>
    public Sprite? m_vHPBar;

    /// <summary>The first shows the share, the second the rest.</summary>
    public Label?[]? m_vHPPercent;

    /// <summary>The signs of the two teams.</summary>
    public Sprite?[]? m_vSymbol;

    /// <summary>The bar's angles for each team.</summary>
    public Vector3[] m_vHPBarRot = [Vector3.Zero, new(0, 0, 180)];

    private Vector3[]? m_vHPPercentPos;
    private Vector3[]? m_vSymbolPos;

    private static int? MainTeam => (KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull()?.a_vTeam;

    /// <summary>What is left to do for the player's team: team 0 pulls the value up, team 1 down.</summary>
    public int CalcHP(int iValue, int iMAX) => MainTeam == 0 ? iMAX - iValue : iValue;

    [MemberNotNullWhen(false, nameof(m_vHPBar), nameof(m_vHPPercent), nameof(m_vSymbol))]
    public bool IsNullField() => !m_vHPBar.Exists() || m_vHPPercent == null || m_vSymbol == null;

    [MemberNotNull(nameof(m_vHPPercentPos), nameof(m_vSymbolPos))]
    public void InitPositionField()
    {
        m_vHPPercentPos = PlacesOf(m_vHPPercent);
        m_vSymbolPos = PlacesOf(m_vSymbol);
    }

    public void ResetUIPosition()
    {
        if (IsNullField())
            return;

        if (m_vHPPercentPos == null || m_vSymbolPos == null)
            InitPositionField();

        if (MainTeam is { } iTeam and < Teams && m_vHPPercent.Length >= Teams && m_vSymbol.Length >= Teams)
        {
            PutOwnSideFirst(m_vHPPercent, m_vHPPercentPos, iTeam);
            PutOwnSideFirst(m_vSymbol, m_vSymbolPos, iTeam);
            m_vHPBar.Owner.Euler = m_vHPBarRot.ElementAtOrDefault(iTeam);
        }
    }

    public void ResetHPPercent(float fValue)
    {
        if (!IsNullField() && m_vHPPercent.Length >= Teams)
        {
            // The second is the rest of the first as it is shown, so that the two always make a hundred.
            var iPercent = (int)MathF.Round(KQ_GaugeCtrl.ShareOf(fValue) * 100);
            m_vHPPercent[0].OrNull()?.Text = Percentages[iPercent];
            m_vHPPercent[1].OrNull()?.Text = Percentages[100 - iPercent];
        }
    }

    private static Vector3[] PlacesOf(IEnumerable<Widget?>? vWidgets) =>
        [.. (vWidgets ?? []).Select(vWidget => vWidget.OrNull()?.Owner.LocalPosition ?? default)];

    private static void PutOwnSideFirst(IReadOnlyList<Widget?> vSides, Vector3[] vPlaces, int iTeam)
    {
        vSides[iTeam].OrNull()?.Owner.LocalPosition = vPlaces[0];
        vSides[1 - iTeam].OrNull()?.Owner.LocalPosition = vPlaces[1];
    }
}
