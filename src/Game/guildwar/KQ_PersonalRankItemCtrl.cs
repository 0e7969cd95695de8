using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Row of a guild member in the guild's weekly ranking of the war.</summary>
public class KQ_PersonalRankItemCtrl : GuildPlayerRow
{
    [Needed]
    public RankBadge m_vRank = null!;

    [Needed]
    public Button m_vPlate = null!;

    [Needed]
    public Label m_vBattlePoint = null!,
        m_vTerritoryCount = null!,
        m_vPlunderCount = null!;

    private KQ_GuildTerriRankMemberData? m_vDATA;

    /// <summary>
    /// Shows a member with rank, points, and how often they have fought in each war. Highlights the player's own row.
    /// </summary>
    public void ResetCTRL(KQ_GuildTerriRankMemberData? vDATA)
    {
        m_vDATA = vDATA;
        if (vDATA == null)
            return;

        m_vRank.Show(vDATA.a_iRanking);
        m_vPlate.Chosen = vDATA.a_lAccNo == Account.a_lSerialNO;
        ShowHero(vDATA.a_strNickName, vDATA.a_eClassType, vDATA.a_lExp);
        ShowPosition(vDATA.a_eMemberPosition);
        if (vDATA.a_iTerriPoint < 1)
            ResetFormatKEY(m_vBattlePoint, PlainFormatKey, TextFormatter.NoValue);
        else
            ResetFormatKEY(m_vBattlePoint, "text_key_format_score", vDATA.a_iTerriPoint);
        ResetFormatKEY(m_vTerritoryCount, "text_key_format_times", vDATA.a_iTerritoryCount);
        ResetFormatKEY(m_vPlunderCount, "text_key_format_times", vDATA.a_iPlunderCount);
    }

    /// <summary>Opens the profile of another member on the guild screen.</summary>
    public void TryLastWeekPersonalRankDetailInfo()
    {
        var vGuild = Account.a_vGuild;
        bool bIsOtherMember = m_vDATA != null && m_vDATA.a_lAccNo != Account.a_lSerialNO;
        if (bIsOtherMember && vGuild != null)
            OpenProfile(m_vDATA!.a_btGameDB, m_vDATA.a_lAccNo, m_vDATA.a_strNickName, vGuild);
    }

    /// <summary>Loads the member's profile. <see cref="OnUserDetailInfoResponse"/> then shows it.</summary>
    public void TryGuildDetailInfo()
    {
        if (m_vDATA == null)
            return;

        StartRequest(
            Account.DoAPI_GUILD_LOAD_USERINFO(
                m_vDATA.a_btGameDB,
                m_vDATA.a_lAccNo,
                CreateEventDelegate(this, nameof(OnUserDetailInfoResponse))
            )
        );
    }

    /// <summary>Shows the loaded profile, if the player is still in the town.</summary>
    private void OnUserDetailInfoResponse(
        long lEXP,
        KQ_ClassType eClass,
        KQ_GearItem?[] vGEARs,
        KQ_CharSkillBase[] vSKILLs,
        KQ_CostumeItem?[]? vCOSTUMEs,
        KQ_AncientForce[]? vANCIENTs,
        KQ_GearSetType eGearSet
    )
    {
        var vTown = CurrentScreen as KQ_SquareUI;
        var vGuild = Account.a_vGuild;
        if (vTown == null || vGuild == null || m_vDATA == null)
            return;

        vTown.ShowUserInfo(
            vGEARs,
            vSKILLs,
            vCOSTUMEs,
            vANCIENTs,
            lEXP,
            m_vDATA.a_strNickName,
            vGuild.a_strGuildName,
            vGuild.a_iSymbolID,
            eGearSet,
            eClass,
            KQ_MenuStyle.PersonalRank,
            bShowAction: true,
            vTown.a_vGuildWarPopupCTRL?.Owner
        );
    }
}
