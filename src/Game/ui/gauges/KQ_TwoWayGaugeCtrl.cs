using System.Diagnostics.CodeAnalysis;

namespace Orvane.Game;

/// <summary>
/// Makes a gauge show a contest between two teams: what one team wins, the other loses. The player's own team is always
/// on the same side.
/// </summary>
public class KQ_TwoWayGaugeCtrl : KQ_SimpleComp
{
    private const int Teams = 2;

    // PERF: each hit changes the gauge, so the texts are created only once.
    private static readonly IReadOnlyList<string> Percentages =
    [
        .. Enumerable.Range(0, 101).Select(iPercent => $"{iPercent:#}%"),
    ];

    /// <summary>The bar. It is turned round if the player is in team 1.</summary>
    public Sprite? m_vHPBar;

    /// <summary>[0] the percentage of team 0, [1] the percentage of team 1.</summary>
    public Label?[]? m_vHPPercent;

    /// <summary>The symbols of the teams, by team.</summary>
    public Sprite?[]? m_vSymbol;

    /// <summary>The rotation of the bar, by the player's team.</summary>
    public Vector3[] m_vHPBarRot = [Vector3.Zero, new(0, 0, 180)];

    // Where the layout has placed the widgets. [0] is the side of the player's team.
    private Vector3[]? m_vHPPercentPos;
    private Vector3[]? m_vSymbolPos;

    private static int? MainTeam => (KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull()?.a_vTeam;

    /// <summary>
    /// Returns what the player's team still has to do. Team 0 wins when the value reaches the maximum, team 1 when it
    /// reaches 0.
    /// </summary>
    public int CalcHP(int iValue, int iMAX) => MainTeam == 0 ? iMAX - iValue : iValue;

    /// <summary>Returns true if the layout has not set all widgets.</summary>
    [MemberNotNullWhen(false, nameof(m_vHPBar), nameof(m_vHPPercent), nameof(m_vSymbol))]
    public bool IsNullField() => !m_vHPBar.Exists() || m_vHPPercent == null || m_vSymbol == null;

    [MemberNotNull(nameof(m_vHPPercentPos), nameof(m_vSymbolPos))]
    public void InitPositionField()
    {
        m_vHPPercentPos = PlacesOf(m_vHPPercent);
        m_vSymbolPos = PlacesOf(m_vSymbol);
    }

    /// <summary>
    /// The layout is made for players in team 0, who see it unchanged. For those in team 1, the widgets of the two
    /// teams change places.
    /// </summary>
    public void ResetUIPosition()
    {
        // The layout may lack some of the widgets.
        if (IsNullField())
            return;

        if (m_vHPPercentPos == null || m_vSymbolPos == null)
            InitPositionField(); // Remembers where the layout has placed the widgets.

        var bHasBothTeams = m_vHPPercent.Length >= Teams && m_vSymbol.Length >= Teams;
        if (bHasBothTeams && MainTeam is { } iTeam and < Teams)
        {
            PutOwnSideFirst(m_vHPPercent, m_vHPPercentPos, iTeam);
            PutOwnSideFirst(m_vSymbol, m_vSymbolPos, iTeam);

            // The bar is in the middle. For team 1 it is turned by 180 degrees, so that it fills from the other end.
            m_vHPBar.Owner.Euler = m_vHPBarRot.ElementAtOrDefault(iTeam);
        }
    }

    public void ResetHPPercent(float fValue)
    {
        if (!IsNullField() && m_vHPPercent.Length >= Teams)
        {
            // Calculated from the rounded percentage, so that the two numbers always add up to 100.
            var iPercent = (int)MathF.Round(KQ_GaugeCtrl.ClampShare(fValue) * 100);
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
