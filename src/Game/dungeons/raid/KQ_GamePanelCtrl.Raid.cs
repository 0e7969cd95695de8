namespace Orvane.Game;

// The damage board of a raid, and the revival of the player's companions, which costs odin.
public partial class KQ_GamePanelCtrl
{
    /// <summary>The damage board of a raid.</summary>
    public SceneObject? m_vRaidHostObject;

    /// <summary>Buttons that revive a companion, by number of the bot. Shown while the bot is dead.</summary>
    public SceneObject?[]? m_vBotRivivalButton;

    /// <summary>Number of the bot whose revival the player has requested.</summary>
    private int m_iCurrentSelectBot;

    /// <summary>The last request to revive a bot.</summary>
    private Coroutine? m_vBotRevival;

    /// <summary>Shows the revival buttons of the bots that are dead. Runs in every frame.</summary>
    public virtual void BotRivivalUI()
    {
        for (int i = 0; i < m_vBotRivivalButton?.Length; i++)
        {
            bool bIsDead = Stage.OrNull()?.GetBotChar(i).OrNull()?.IsDie() == true;
            var vButton = m_vBotRivivalButton[i].OrNull();
            vButton?.SetActive(bIsDead);
            if (bIsDead)
                ResetWealth(vButton?.Find<Label>(), KQ_AccountCtrl.BotRevivalPrice);
        }
    }

    /// <summary>Pays for the revival of a bot. Does nothing while an earlier request is unanswered.</summary>
    public void OnClickBotResurrection(KQ_IndexCtrl? vIndex)
    {
        bool bIsUnanswered = m_vBotRevival != null && !m_vBotRevival.IsDone;
        if (bIsUnanswered || !vIndex.Exists())
            return;

        bool bCanRevive = NeedOdinCheck(vIndex.a_iIndex);
        if (bCanRevive)
            m_vBotRevival = Stage!.Start(Account.DoAPI_BOT_RIVIVAL(KQ_AccountCtrl.BotRevivalPrice));
    }

    /// <summary>
    /// Selects a bot for a revival. Despite the name, this checks more than the odin: it returns whether the bot can be
    /// revived now, and otherwise tells the player why not.
    /// </summary>
    public bool NeedOdinCheck(int iBotIndex)
    {
        m_iCurrentSelectBot = iBotIndex;
        var vBot = a_vSelectedBot;

        // The price comes first, even if there is no bot to revive.
        if (!CanPayRevival(vBot))
        {
            Stage.OrNull()?.SimpleMessageBox(Localization.Get("text_key_error_odin_shortage"));
            return false;
        }

        if (vBot == null)
            return false;

        if (!vBot.IsDie())
        {
            Stage!.ShowMessage(Localization.Get("text_key_ui_char_have_hp"));
            return false;
        }

        return true;
    }

    /// <summary>A revival that has been paid, but whose reply was lost, costs nothing again.</summary>
    private static bool CanPayRevival(KQ_CharacterCtrl? vBot) =>
        Account.GetResources(KQ_ResourceType.odin) >= KQ_AccountCtrl.BotRevivalPrice || Account.HasPaidRevival(vBot);

    /// <summary>The bot whose revival the player has requested.</summary>
    public KQ_CharacterCtrl? a_vSelectedBot => Stage.OrNull()?.GetBotChar(m_iCurrentSelectBot).OrNull();

    /// <summary>Revives the selected bot after the payment. All its skills are ready again.</summary>
    public void RivivalBotHP()
    {
        var vBot = a_vSelectedBot;
        if (vBot == null || !vBot.IsDie())
            return;

        // Without vCharCtrl, the bot isn't protected for a few seconds after its revival.
        int iRevivals = vBot.a_iRevival + 1;
        vBot.Revival(iRevivals, vCharCtrl: null);

        foreach (var vSkill in vBot.a_vCharacterDB?.GetActiveCharSLOTSKILLs() ?? [])
        {
            vSkill?.ResetCoolTime();
            vSkill?.ResetOverforceCoolTime();
        }
    }
}

public partial class KQ_AccountCtrl
{
    public const int BotRevivalPrice = 100;
    public const int NotEnoughOdinForBot = -10;

    private static KQ_GamePanelCtrl? RaidPanel => (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vGamePanel.OrNull();

    /// <summary>Pays for the revival of the selected bot.</summary>
    public IEnumerator DoAPI_BOT_RIVIVAL(long lOdin) =>
        PayRevival(
            RaidPanel?.a_vSelectedBot,
            lOdin,
            () => RaidPanel?.RivivalBotHP(),
            APIUpdate(STEP.API_BOT_RIVIVAL, onFinish: null, m_strGameDB, Device.Current.Id, a_lSerialNO, lOdin)
        );

    public void OnAPI_BOT_RIVIVAL(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(NotEnoughOdinForBot, "text_key_error_odin_shortage")
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                RaidPanel?.RivivalBotHP();
            });
}
