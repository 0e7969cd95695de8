namespace Orvane.Game;

// A raid's board, and the paid revival of a helper.
public partial class KQ_GamePanelCtrl
{
    private const int m_iNeedRivivalOdin = 100;

    /// <summary>The damage board of a raid.</summary>
    public SceneObject? m_vRaidHostObject;

    /// <summary>By bot.</summary>
    public SceneObject?[]? m_vBotRivivalButton;

    private int m_iCurrentSelectBot;
    private Coroutine? m_vBotRevival;

    public virtual void BotRivivalUI()
    {
        for (var i = 0; i < m_vBotRivivalButton?.Length; i++)
            m_vBotRivivalButton[i].OrNull()?.SetActive(Stage.OrNull()?.GetBotChar(i).OrNull()?.IsDie() == true);
    }

    public void OnClickBotResurrection(KQ_IndexCtrl? vIndex)
    {
        if (m_vBotRevival is not { IsDone: false } && vIndex.Exists() && NeedOdinCheck(vIndex.a_iIndex))
            m_vBotRevival = Stage!.Start(Account.DoAPI_BOT_RIVIVAL(m_iNeedRivivalOdin));
    }

    /// <summary>Whether that bot can be revived; if not, the player has been told why.</summary>
    public bool NeedOdinCheck(int iBotIndex)
    {
        m_iCurrentSelectBot = iBotIndex;
        var vBot = Stage.OrNull()?.GetBotChar(iBotIndex).OrNull();
        if (Account.GetResources(KQ_ResourceType.odin) < m_iNeedRivivalOdin && !Account.HasPaidRevival(vBot))
            Stage.OrNull()?.SimpleMessageBox(Localization.Get("text_key_error_odin_shortage"));
        else if (vBot?.IsDie() == false)
            Stage!.ShowMessage(Localization.Get("text_key_ui_char_have_hp"));
        else
            return vBot.Exists();

        return false;
    }

    public KQ_CharacterCtrl? a_vSelectedBot => Stage.OrNull()?.GetBotChar(m_iCurrentSelectBot).OrNull();

    /// <summary>The revival has been paid for.</summary>
    public void RivivalBotHP()
    {
        if (a_vSelectedBot is not { } vBot || !vBot.IsDie())
            return;

        vBot.Revival(vBot.a_iRevival + 1, null);
        foreach (var vSkill in vBot.a_vCharacterDB?.GetActiveCharSLOTSKILLs() ?? [])
        {
            vSkill?.ResetCoolTime();
            vSkill?.ResetOverforceCoolTime();
        }
    }
}

public partial class KQ_AccountCtrl
{
    private const int BotRevivalOdinShort = -10;

    private static KQ_GamePanelCtrl? RaidPanel => (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vGamePanel.OrNull();

    public IEnumerator DoAPI_BOT_RIVIVAL(long lOdin) =>
        PayRevival(
            RaidPanel?.a_vSelectedBot,
            lOdin,
            () => RaidPanel?.RivivalBotHP(),
            APIUpdate(STEP.API_BOT_RIVIVAL, null, m_strGameDB, Device.Current.Id, a_lSerialNO, lOdin)
        );

    public void OnAPI_BOT_RIVIVAL(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Refuse(BotRevivalOdinShort, "text_key_error_odin_shortage")
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                RaidPanel?.RivivalBotHP();
            });
}
