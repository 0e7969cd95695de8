using System.Globalization;

namespace Orvane.Game;

/// <summary>A row of the server list.</summary>
public class KQ_ServerItemCtrl : KQ_SimpleComp
{
    /// <summary>The server's name.</summary>
    public Label? m_vServerName;

    /// <summary>Shows how busy the server is.</summary>
    public Label? m_vServerCondition;

    /// <summary>A dot in the colour of the condition.</summary>
    public Sprite? m_vPointColor;

    /// <summary>A label in the colour of the condition.</summary>
    public Label? m_vConditionColor;

    /// <summary>Shown if the player has played on this server before.</summary>
    public SceneObject? m_vNickIcon;

    /// <summary>Shown for a new server.</summary>
    public SceneObject? m_vNewIcon;

    /// <summary>An effect shown for a new server.</summary>
    public SceneObject? m_vNewFX;

    /// <summary>Marks the row of the selected server.</summary>
    public SceneObject? m_vSelectSet;

    public KQ_ServerItem? a_vItem { get; private set; }

    /// <summary>Shows a server in this row.</summary>
    public void ResetITEM(KQ_ServerItem? vItem)
    {
        if (vItem == null)
            return;

        a_vItem = vItem;
        ResetFormatKEY(m_vServerName, vItem.a_strNameKey);
        ResetFormatKEY(m_vServerCondition, vItem.a_strConditionKey);
        ShowConditionColour(vItem.a_strConditionColor);
        m_vNickIcon.OrNull()?.SetActive(vItem.a_bHasNick);
        m_vNewIcon.OrNull()?.SetActive(vItem.a_bNew);
        m_vNewFX.OrNull()?.SetActive(vItem.a_bNew);
    }

    public void EnableSelectSet(bool bEnable) => m_vSelectSet.OrNull()?.SetActive(bEnable);

    public void OnSelectServer() => (KQ_UIBase.a_vCurrentUI as KQ_LoginUI).OrNull()?.OnSelectServer(this);

    /// <summary>Shows the dot and the label in the colour of the server's condition.</summary>
    /// <param name="strColour">Begins with six hexadecimal digits. Other texts change nothing.</param>
    private void ShowConditionColour(string strColour)
    {
        if (strColour.Length < 6)
            return;

        var strDigits = strColour[..6];
        if (uint.TryParse(strDigits, NumberStyles.AllowHexSpecifier, null, out var iURGB))
        {
            m_vPointColor.OrNull()?.Colour = Colour.FromRgb(iURGB);
            m_vConditionColor.OrNull()?.Colour = Colour.FromRgb(iURGB);
        }
    }
}
