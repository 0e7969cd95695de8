/*
 * Opens popups of which a screen shows one at a time: an opener tests the popup's field with
 * Exists, creates the object only if there is none, and hands the new controller its data.
 * ClosePopup is the counterpart that destroys the object and clears the field, after which the
 * opener works again. Two popups depend on a server's answer: the channel list is filled by
 * OnCS_GAMEROOMLIST_ACK, and the letter box is created only in OnLoadMailComplete. Attendance
 * shares m_vMissionCTRL with the mission popups, so they have one closing path,
 * OnCloseAttendPopup.
 */
using static Orvane.Game.KQ_Constant;

namespace Orvane.Game;

// The popups that open once: asking for one that is open does nothing. A popup without a template never opens.
public partial class KQ_UIBase
{
    private const int MailPreviewSeconds = 5;

    public virtual void OpenOptionSettingMenu()
    {
        if (!m_vSettingMenuCTRL.Exists())
        {
            // Without an offer the count is null, and null >= 2 is false. So no offer or one
            // language gives the single-language menu, and two or more give the menu with a
            // choice.
            var bChoice = KQ_SettingLanguageCtrl.a_vOffer?.GetLanguageCount() >= 2;
            m_vSettingMenuCTRL = AddPopup<KQ_SettingMenuCtrl>(bChoice ? m_strSettingMenuUI : m_strSettingMenuSingleLanguageUI);
            m_vSettingMenuCTRL.OrNone()?.ResetHostUI(this);
        }
    }

    public void OnCloseOptionSettingMenu() => ClosePopup(ref m_vSettingMenuCTRL);

    public virtual void OptionSettingOpen(KQ_UseOption eActive, KQ_UseOption[]? vHidden)
    {
        // While the popup is open, another eActive or vHidden has no effect; it must be closed
        // before it can be set up differently.
        if (!m_vSettingCTRL.Exists())
        {
            m_vSettingCTRL = AddPopup<KQ_SettingCtrl>(m_strSettingPopupUI);
            m_vSettingCTRL.OrNone()?.InitializationSetting(eActive, vHidden);
        }
    }

    public void OnCloseOptionSetting() => ClosePopup(ref m_vSettingCTRL);

    public void OpenLanguageSet()
    {
        if (!m_vSettingLanguageCTRL.Exists())
            m_vSettingLanguageCTRL = AddPopup<KQ_SettingLanguageCtrl>(m_strLanguageListPopupUI);
    }

    public void CloseLanguageSet() => ClosePopup(ref m_vSettingLanguageCTRL);

    public virtual void OpenMercenaryExitMenu()
    {
        if (!m_vMercenaryExitMenuCTRL.Exists())
            m_vMercenaryExitMenuCTRL = AddPopup<KQ_MercenaryExitMenuCtrl>(m_strMercenaryExitMenuUI);
    }

    public void OnCloseMercenaryExitMenu() => ClosePopup(ref m_vMercenaryExitMenuCTRL);

    public virtual void OpenMercenaryRegisterMenu()
    {
        if (m_vMercenaryRegisterMenuCTRL.Exists())
            return;

        m_vMercenaryRegisterMenuCTRL = AddPopup<KQ_MercenaryRegisterMenuCtrl>(m_strMercenaryRegisterMenuUI);
        // A false from ResetCTRL takes the new popup down at once. The field is not cleared here,
        // so the next opening relies on Exists to see that the object is gone.
        if (m_vMercenaryRegisterMenuCTRL.Exists() && !m_vMercenaryRegisterMenuCTRL.ResetCTRL())
            DestroyUI(m_vMercenaryRegisterMenuCTRL.Owner);
    }

    public void OnCloseMercenaryRegisterMenu() => ClosePopup(ref m_vMercenaryRegisterMenuCTRL);

    public virtual void OpenMercenaryResult()
    {
        if (!m_vMercenaryResultCTRL.Exists())
            m_vMercenaryResultCTRL = AddPopup<KQ_MercenaryResultCtrl>(m_strMercenaryResultUI);
    }

    public void OnCloseMercenaryResult() => ClosePopup(ref m_vMercenaryResultCTRL);

    /// <summary>The character has begun or ended a service as mercenary; the popup that asked for it closes.</summary>
    public virtual void ExecMercenary(KQ_MercenaryType eType)
    {
        // The exit menu closes for both outcomes. None then closes the result popup, and any other
        // type closes the register menu.
        OnCloseMercenaryExitMenu();
        if (eType == KQ_MercenaryType.None)
            OnCloseMercenaryResult();
        else
            OnCloseMercenaryRegisterMenu();
    }

    public virtual void OpenArchivePopup()
    {
        if (!m_vArchiveCTRL.Exists())
            m_vArchiveCTRL = AddPopupAsItIs<KQ_ArchivePopupCtrl>(m_strArchivePopupUI);
    }

    public void OnCloseArchive() => ClosePopup(ref m_vArchiveCTRL);

    /// <summary>The list stays empty until the game room has answered.</summary>
    public virtual void OpenChannelPopup()
    {
        // The object is tested before its controller is fetched, so if none could be made the
        // method ends and no room list is requested.
        if (m_vChannelCTRL.Exists()
            || AddDynamicUI(m_strChannelPopupUI, m_vPopupUIs).OrNone() is not { } vPopup)
            return;

        m_vChannelCTRL = vPopup.Get<KQ_ChannelChangeCtrl>();
        // Sent after the field is set, because the answer fills whatever m_vChannelCTRL holds.
        // Without a game room host the popup stays open and nothing is requested.
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is { } vRoom)
            new CS_GAMEROOMLIST_REQ().Send(vRoom);
    }

    public virtual void CloseChannelPopup() => ClosePopup(ref m_vChannelCTRL);

    public virtual void OnCS_GAMEROOMLIST_ACK(KQ_Session vSession, CS_GAMEROOMLIST_ACK vRecord)
    {
        // Only an answer from the present game room host counts. If the popup has been closed in
        // the meantime, OrNone drops the answer.
        if (vSession == KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM))
            m_vChannelCTRL.OrNone()?.ResetChannelCtrl(vRecord, vSession.a_iGroupID);
    }

    /// <summary>Shares its reference with the mission popups, and stays shut while one of them is open.</summary>
    public virtual void OpenAttendPopup()
    {
        if (!m_vMissionCTRL.Exists())
        {
            m_vMissionCTRL = AddPopupAsItIs<KQ_MissionInfoCtrl>(m_strAttendPopupUI);
            m_vMissionCTRL.OrNone()?.ResetAttendINFO();
        }
    }

    /// <summary>Closes a popup of the mission family, or whatever it has opened over itself.</summary>
    public void OnCloseAttendPopup()
    {
        // One call removes one layer at most, from the top down: the item shift, then the reward
        // info, then the popup itself if its OnCheckBackButton agrees. With a reward shown over
        // the attendance popup, the first call closes the reward and only the second can close the
        // attendance.
        if (KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNone() is { } vShift)
            vShift.DoNextStep(false);
        else if (m_vRewardInfoCTRL.Exists())
            OnCloseRewardInfoCTRL();
        else if (m_vMissionCTRL.Exists() && m_vMissionCTRL.OnCheckBackButton())
            ClosePopup(ref m_vMissionCTRL);
    }

    public virtual void OpenMaterialsBoxPopup()
    {
        if (!m_vMaterialBoxCTRL.Exists())
        {
            m_vMaterialBoxCTRL = AddPopupAsItIs<KQ_MaterialBoxCtrl>(m_strMaterialsBox);
            m_vMaterialBoxCTRL.OrNone()?.InitCtrl();
        }
    }

    public void OnCloseMaterialBox() => ClosePopup(ref m_vMaterialBoxCTRL);

    public virtual void OpenTotalRanking()
    {
        if (!m_vRankingCTRL.Exists())
        {
            m_vRankingCTRL = AddPopupAsItIs<KQ_TotalRankingCtrl>(m_strTotalRankingPopupUI);
            m_vRankingCTRL.OrNone()?.InitCtrl();
        }
    }

    public virtual void SelectOpenTotalRanking(KQ_TotalRankMainCategory eCategory, int iIndex)
    {
        // An open ranking ignores the category and index. To jump elsewhere, call
        // OnCloseTotalRanking first.
        if (!m_vRankingCTRL.Exists())
        {
            m_vRankingCTRL = AddPopupAsItIs<KQ_TotalRankingCtrl>(m_strTotalRankingPopupUI);
            m_vRankingCTRL.OrNone()?.InitCtrl(eCategory, iIndex);
        }
    }

    public void OnCloseTotalRanking() => ClosePopup(ref m_vRankingCTRL);

    public virtual void OpenChattingCTRL()
    {
        // Stands before the test, so the mini game stops even if the chat is already open.
        m_vMiniGameCtrl.OrNone()?.DoStop(false);
        // The new object is not stored here. m_vChattingCTRL has to be set elsewhere, for which
        // a_vChattingCTRL has a setter; this test and CloseChattingCTRL depend on it.
        if (!m_vChattingCTRL.Exists())
            AddDynamicUI(m_strChatPopupUI, m_vPopupUIs);
    }

    public virtual void CloseChattingCTRL()
    {
        // When ChildPopupClose returns true the chat itself stays, and another call is needed to
        // close it.
        if (m_vChattingCTRL.Exists() && !m_vChattingCTRL.ChildPopupClose())
            ClosePopup(ref m_vChattingCTRL);
    }

    public virtual void OpenSendGoldCTRL(Callback? vOnClose)
    {
        // A vOnClose that comes while the popup is open is dropped, and the first caller's
        // callback stays in force.
        if (!m_SendGoldCTRL.Exists())
        {
            m_SendGoldCTRL = AddPopupAsItIs<KQ_SendItemtoPlayerCtrl>(m_strSendItemToPlayerPopupUI);
            m_SendGoldCTRL.OrNone()?.ResetCTRL(vOnClose);
        }
    }

    public virtual void CloseSendGoldCTRL() => ClosePopup(ref m_SendGoldCTRL);

    /// <summary>Takes the place of the letter box, which closes this popup and comes back afterwards.</summary>
    public virtual void OpenReceiveGoldCTRL(KQ_LetterBoxListItemCtrl? vRow)
    {
        // The letter box is required because it is both the object that gets disabled and the
        // target of the exit callback.
        if (m_vReceiveGoldCTRL.Exists() || !m_vLetterBoxCTRL.Exists())
            return;

        m_vReceiveGoldCTRL = AddPopupAsItIs<KQ_RecevieItemToPlayerConfirmCtrl>(m_strReceiveItemToPlayerpopupUI);
        if (m_vReceiveGoldCTRL.Exists())
        {
            // Disabled and not destroyed, since the exit callback must still find it. This waits
            // until the new popup exists; otherwise a failed creation would leave the player with
            // neither.
            m_vLetterBoxCTRL.Owner.Get<KQ_GameObjCtrl>().OrNone()?.Disable();
            var vOnExit = CreateEventDelegate(m_vLetterBoxCTRL, nameof(KQ_LetterBoxCtrl.DoRecevieGoldInfoPopupClose), 0L);
            m_vReceiveGoldCTRL.ResetCTRL(vOnExit, vRow.OrNone()?.a_vMail, m_vLetterBoxCTRL);
        }
    }

    public virtual void OpenEntranceCTRL()
    {
        if (!m_vEntranceCTRL.Exists())
        {
            m_vEntranceCTRL = AddPopupAsItIs<KQ_EntranceCtrl>(m_strEntrancePopupUI);
            m_vEntranceCTRL.OrNone()?.ResetCTRL();
        }
    }

    /// <summary>Hangs the hint on the top bar's mail button, while that is shown.</summary>
    public virtual void OpenMailPreviewCTRL()
    {
        // The hint needs the current screen, its top menu and the mail button; if one of them is
        // missing, the chain gives null and no hint appears.
        if (!m_vMailPreviewCTRL.Exists() && a_vCurrentUI.OrNone()?.a_vTopMenu.OrNone()?.GetMailTransform().OrNone() is { } vButton)
        {
            m_vMailPreviewCTRL = AddPopupAsItIs<KQ_MailPreviewMsgCtrl>(m_strMailPreviewPopupUI, vButton);
            m_vMailPreviewCTRL.OrNone()?.ResetCTRL(Account.a_iLevelupMail, MailPreviewSeconds);
        }
    }

    /// <summary>
    /// Leaves the field as it is, unlike ClosePopup, so OpenMailPreviewCTRL relies on Exists to
    /// recognise a destroyed hint.
    /// </summary>
    public void CloseMailPreviewCTRL() => DestroyUI(m_vMailPreviewCTRL.OrNone()?.Owner);

    /// <summary>The letter box opens once the mail has arrived.</summary>
    public void OpenMail()
    {
        // OnLoadMailComplete is the callback of this load, while the hint below closes at once
        // without waiting for the mail.
        Start(Account.DoAPI_LOAD_MAIL(CreateEventDelegate(this, nameof(OnLoadMailComplete))));
        CloseMailPreviewCTRL();
    }

    public void OnLoadMailComplete()
    {
        // Tested here and not in OpenMail, because two loads may be under way; the later one then
        // finds the box open and adds no second.
        if (!m_vLetterBoxCTRL.Exists())
            m_vLetterBoxCTRL = AddPopupAsItIs<KQ_LetterBoxCtrl>(m_strLetterBoxPopupUI);
    }

    public void OnCloseLetterBox() => ClosePopup(ref m_vLetterBoxCTRL);

    /// <summary>An open explanation is filled anew. False when there is none to show.</summary>
    public bool OnOpenSculptureExplanCTRL(Callback? vDelegate)
    {
        // AddPopup runs only if the getter finds no living popup. The reset below runs either way,
        // so a reused popup also takes over the new vDelegate.
        m_vSculptureExplanCTRL = a_vSculptureExplanCTRL.OrNone() ?? AddPopup<KQ_SculptureExplanCtrl>(m_strSculptureExplanPopupUI);
        m_vSculptureExplanCTRL.OrNone()?.ResetSculptureExplan(vDelegate);
        return m_vSculptureExplanCTRL.Exists();
    }

    /// <summary>True when one was open.</summary>
    public bool OnCloseSculptureExplanCTRL()
    {
        // Must be read before ClosePopup, which clears the field.
        var bOpen = m_vSculptureExplanCTRL.Exists();
        ClosePopup(ref m_vSculptureExplanCTRL);
        return bOpen;
    }
}
