using static Orvane.Game.KQ_GuildChartDataMgr;
using Part = Orvane.Game.KQ_GuildSymbolPartType;

namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_GuildInfoPopupCtrl? m_vGuildInfoCTRL;

    public KQ_GuildInfoPopupCtrl? a_vGuildInfoCTRL
    {
        get => m_vGuildInfoCTRL.OrNull();
        set => m_vGuildInfoCTRL = value;
    }

    /// <summary>A part whose place lies outside its list is drawn from the first row.</summary>
    public virtual void ResetGuildSymbol(int iSymbol, Sprite? vMark, Sprite? vFrame)
    {
        if (!vMark.Exists() || !vFrame.Exists())
            return;

        vMark.SpriteName = RowInSymbol<KQ_GuildSymbolMarkData>(iSymbol, Part.Mark)?.a_strMarkSpriteName ?? "";
        vMark.Colour = RowInSymbol<KQ_GuildSymbolColorData>(iSymbol, Part.Mark_color)?.a_vColor ?? vMark.Colour;
        vFrame.SpriteName = RowInSymbol<KQ_GuildSymbolFrameData>(iSymbol, Part.Frame)?.a_strFrameSpriteName ?? "";
        vFrame.Colour = RowInSymbol<KQ_GuildSymbolColorData>(iSymbol, Part.Frame_color)?.a_vColor ?? vFrame.Colour;
    }

    /// <summary>Takes the place of one that is open.</summary>
    public KQ_GuildInfoPopupCtrl? CreateGuildInfoPopup(KQ_GuildListDATA? vGuild)
    {
        DestroyUI(a_vGuildInfoCTRL?.Owner);
        m_vGuildInfoCTRL = AddPopup<KQ_GuildInfoPopupCtrl>(KQ_Constant.m_strGuildInfoPopupUI);
        a_vGuildInfoCTRL?.ResetCTRL(vGuild);
        return a_vGuildInfoCTRL;
    }

    public virtual void OpenGuild() => KQ_ResMGR.a_inst.LoadScene("ui_scene_guild");
}
