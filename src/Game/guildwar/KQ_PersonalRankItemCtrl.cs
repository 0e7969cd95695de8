using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>A member in his guild's ranking of a week of war.</summary>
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

    public void ResetCTRL(KQ_GuildTerriRankMemberData? vDATA)
    {
        if ((m_vDATA = vDATA) == null)
            return;

        m_vRank.Show(vDATA!.a_iRanking);
        m_vPlate.Chosen = vDATA.a_lAccNo == Account.a_lSerialNO;
        ShowHero(vDATA.a_strNickName, vDATA.a_eClassType, vDATA.a_lExp);
        ShowPosition(vDATA.a_eMemberPosition);
        if (vDATA.a_iTerriPoint < 1)
            ResetFormatKEY(m_vBattlePoint, PlainFormatKey, TextFormatter.None);
        else
            ResetFormatKEY(m_vBattlePoint, "text_key_format_score", vDATA.a_iTerriPoint);
        ResetFormatKEY(m_vTerritoryCount, "text_key_format_times", vDATA.a_iTerritoryCount);
        ResetFormatKEY(m_vPlunderCount, "text_key_format_times", vDATA.a_iPlunderCount);
    }

    /// <summary>Opens another member's profile on the guild screen.</summary>
    public void TryLastWeekPersonalRankDetailInfo()
    {
        if (m_vDATA != null && m_vDATA.a_lAccNo != Account.a_lSerialNO && Account.a_vGuild is { } vGuild)
            OpenProfile(m_vDATA.a_btGameDB, m_vDATA.a_lAccNo, m_vDATA.a_strNickName, vGuild);
    }

    /// <summary>Opens the member's profile in the town.</summary>
    public void TryGuildDetailInfo()
    {
        if (m_vDATA != null)
        {
            Request(
                Account.DoAPI_GUILD_LOAD_USERINFO(
                    m_vDATA.a_btGameDB,
                    m_vDATA.a_lAccNo,
                    CreateEventDelegate(this, nameof(OnUserDetailInfoResponse))
                )
            );
        }
    }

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
        if (CurrentScreen is KQ_SquareUI vTown && Account.a_vGuild is { } vGuild && m_vDATA != null)
        {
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
                true,
                vTown.a_vGuildWarPopupCTRL?.Owner
            );
        }
    }
}
