using static Orvane.Game.KQ_GuildChartDataMgr;
using Part = Orvane.Game.KQ_GuildSymbolPartType;

namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_GuildInfoPopupCtrl? m_vGuildInfoCTRL;

    /// <summary>The open popup with a guild's details, or null.</summary>
    public KQ_GuildInfoPopupCtrl? a_vGuildInfoCTRL
    {
        get => m_vGuildInfoCTRL.OrNull();
        set => m_vGuildInfoCTRL = value;
    }

    /// <summary>
    /// Draws a guild's symbol with two sprites. If a part of the symbol ID is not in its table, the table's first row
    /// is used.
    /// </summary>
    public virtual void ResetGuildSymbol(int iSymbol, Sprite? vMark, Sprite? vFrame)
    {
        if (!vMark.Exists() || !vFrame.Exists())
            return;

        var vMarkRow = SymbolRow<KQ_GuildSymbolMarkData>(iSymbol, Part.Mark);
        var vMarkColour = SymbolRow<KQ_GuildSymbolColorData>(iSymbol, Part.Mark_color);
        vMark.SpriteName = vMarkRow?.a_strMarkSpriteName ?? "";
        vMark.Colour = vMarkColour?.a_vColor ?? vMark.Colour;

        var vFrameRow = SymbolRow<KQ_GuildSymbolFrameData>(iSymbol, Part.Frame);
        var vFrameColour = SymbolRow<KQ_GuildSymbolColorData>(iSymbol, Part.Frame_color);
        vFrame.SpriteName = vFrameRow?.a_strFrameSpriteName ?? "";
        vFrame.Colour = vFrameColour?.a_vColor ?? vFrame.Colour;
    }

    /// <summary>
    /// Opens the popup with a guild's details. A popup that is already open for another guild is closed.
    /// </summary>
    public KQ_GuildInfoPopupCtrl? CreateGuildInfoPopup(KQ_GuildListDATA? vGuild)
    {
        DestroyUI(a_vGuildInfoCTRL?.Owner);
        m_vGuildInfoCTRL = AddPopup<KQ_GuildInfoPopupCtrl>(KQ_Constant.m_strGuildInfoPopupUI);
        a_vGuildInfoCTRL?.ResetCTRL(vGuild);
        return a_vGuildInfoCTRL;
    }

    public virtual void OpenGuild() => KQ_ResMGR.a_inst.LoadScene("ui_scene_guild");
}
