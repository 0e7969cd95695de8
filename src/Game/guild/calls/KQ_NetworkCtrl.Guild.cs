using System.Globalization;
using static Orvane.Game.KQ_GuildCSAction;

namespace Orvane.Game;

// The notices that keep all members in step. Even the player's own joining and leaving take effect only here.
public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_GUILD_ACK(KQ_Session? vHOST, CS_GUILD_ACK vMSG)
    {
        if (vHOST == null)
            return;

        var (vGuild, iTarget) = (Account.a_vGuild, unchecked((int)vMSG.lTarget));
        switch ((KQ_GuildCSAction)vMSG.btAction)
        {
            case join:
                OnGuildJoined(vMSG);
                break;
            case secede:
                OnGuildLeft(vMSG, SHOW_KIND.Guild_Leave);
                break;
            case KickOut:
                OnGuildLeft(vMSG, SHOW_KIND.Guild_KickOut);
                break;
            case position:
                OnGuildPosition(vMSG);
                break;
            case level:
                OnGuildGrade(vMSG.iValue);
                break;
            case skillreset when vGuild != null:
                OnGuildSkillsReset(vGuild);
                break;
            case skillup when vGuild?.SkillOf((KQ_GuildSkillKind)iTarget) is { } vSkill:
                OnGuildSkillUp(vGuild, vSkill, vMSG.iValue);
                break;
            case CoreGen when vGuild != null:
                OnGuildCore(vGuild, vMSG);
                break;
            case LeagueChange when vGuild != null:
                OnGuildLeague(vGuild, iTarget);
                break;
            case requests:
                Account.NoteGuildRequests(vMSG.iValue);
                break;
            case invited when vGuild == null:
                OnGuildInvited(vMSG.strName);
                break;
            case honour when vGuild != null:
                Account.NoteGuildHonour(vGuild, vMSG.iValue, vMSG.lTarget, vMSG.iSecond);
                break;
            case posts when vMSG.lTarget != Account.a_lSerialNO:
                Account.NoteGuildPosts();
                break;
            case Attack:
                GuildLine(SHOW_KIND.Guild_Attack, iTarget, vMSG.strName);
                CurrentScreen?.OnPlunderOutlune(true);
                break;
            case CoreAlive:
                int.TryParse(vMSG.strName, CultureInfo.InvariantCulture, out var iPoints);
                PlunderStage()?.a_vGamePanel.OrNull()?.ResetPlunderScoreboard(iTarget, iPoints);
                GuildLine(SHOW_KIND.Guild_CoreAlive, iTarget, vMSG.strName);
                break;
        }
    }

    /// <summary>
    /// Much may have happened while the session was down, or before it first came up, and no notice tells it again. The
    /// requests that still wait are told of next, an open board is loaded anew.
    /// </summary>
    private void CatchUpWithGuild(KQ_Session vHOST)
    {
        if (vHOST.a_eType != GROUP_TYPE.CHAT_GUILD)
            return;

        Account.Start(Account.CatchUpWithGuild());
        Account.NoteGuildRequests(0);
        Account.NoteGuildPosts();
    }

    private static void OnGuildInvited(string strGuild)
    {
        var strText = Localization.Format("text_key_guild_invitation", ColourTags.Escape(strGuild));
        KQ_ChattingMGR.a_inst.AddChatLog(KQ_ChatInfo.Now(KQ_ChatInfo.World, SHOW_TYPE.Guild, strText));
        Sounds.Play("ui_notice");
        Account.NoteGuildRequests(1);
    }

    private static void GuildLine(SHOW_KIND eKind, int iValue, string strName) =>
        KQ_ChatCtrl.GuildNotice(SHOW_TYPE.Guild, eKind, iValue, strName);

    /// <summary>A grade brings points and a level of the weapon skill, of which the notice says nothing.</summary>
    private static void OnGuildGrade(int iGrade)
    {
        GuildLine(SHOW_KIND.Level, iGrade, "");
        if (KQ_GuildUI.Current is { } vScreen)
            Account.Start(Account.DoAPI_GUILD_LOAD(new Callback(vScreen, nameof(KQ_GuildUI.OnGradeChanged))));
        else
            Account.a_vGuild?.SkillOf(KQ_GuildSkillKind.WeaponBuff)?.a_btLevel = byte.CreateSaturating(iGrade);
    }

    private static void OnGuildPosition(CS_GUILD_ACK vMSG)
    {
        var ePosition = (KQ_GuildMemberPositionType)vMSG.iValue;
        Account.GetGuildMember(vMSG.lTarget)?.a_eMemberPosition = ePosition;

        // The own rights count on every tab, whether or not the members have been loaded.
        // A notice of a new owner always names him, and unseats the former one.
        var (vOwn, eOwner) = (Account.a_vGuildPersonalInfo, KQ_GuildMemberPositionType.owner);
        if (ePosition == eOwner ? vMSG.strName == Account.a_strNickName : vMSG.lTarget == Account.a_lSerialNO)
            vOwn.a_ePosition = ePosition;
        else if (ePosition == eOwner && vOwn.a_ePosition == eOwner)
            vOwn.a_ePosition = KQ_GuildMemberPositionType.member;

        KQ_GuildUI.Current?.OnPositionChanged(ePosition);
        GuildLine(SHOW_KIND.Guild_Position, vMSG.iValue, vMSG.strName);
    }

    private static void OnGuildSkillsReset(KQ_Guild vGuild)
    {
        foreach (var vSkill in vGuild.a_vSKILLs.Skip(1))
            SetGuildSkill(vGuild, vSkill, 0);
        GuildLine(SHOW_KIND.Guild_SkillReset, 0, "");
    }

    private static void OnGuildSkillUp(KQ_Guild vGuild, KQ_GuildSkill vSkill, int iLevel)
    {
        SetGuildSkill(vGuild, vSkill, unchecked((byte)iLevel));
        GuildLine(SHOW_KIND.Guild_SkillUp, iLevel, vSkill.Row?.a_strNoun ?? "");
    }

    // Only the owner has had a reply with the points that are left.
    private static void SetGuildSkill(KQ_Guild vGuild, KQ_GuildSkill vSkill, byte btLevel)
    {
        var iSpent = (btLevel - vSkill.a_btLevel) * (vSkill.Row?.a_iNeedSkillPoint ?? 0);
        if (Account.a_vGuildPersonalInfo.a_ePosition != KQ_GuildMemberPositionType.owner)
            vGuild.a_btSkillPoint = byte.CreateSaturating(vGuild.a_btSkillPoint - iSpent);
        vSkill.a_btLevel = btLevel;
    }

    private static void OnGuildCore(KQ_Guild vGuild, CS_GUILD_ACK vMSG)
    {
        var iTeam = KQ_Guild.GetTeam(unchecked((int)vMSG.lTarget));
        var bBronze = KQ_Guild.GetLeague(iTeam) == KQ_GuildLeague.Bronze;
        GuildLine(
            SHOW_KIND.Guild_Core,
            vMSG.iValue,
            bBronze ? Localization.Format("text_key_format_team", iTeam + 1) : vMSG.strName
        );
        if (vMSG.lTarget != vGuild.a_iMyGuildOrTeamNumber)
            return;

        KQ_ResMGR.a_inst.a_iMyGuildCoreTime = vMSG.iSecond;
        PlunderStage()?.AllyGuildCoreTimer(vMSG.iSecond);
    }

    private static void OnGuildLeague(KQ_Guild vGuild, int iTeam)
    {
        var eLeague = KQ_Guild.GetLeague(iTeam);
        if (eLeague == vGuild.a_eLeague)
            return;

        var strKEY =
            eLeague > vGuild.a_eLeague ? "text_key_ui_guild_looting_msg_0" : "text_key_ui_guild_team_looting_msg_1";
        KQ_ChattingMGR.a_inst.AddChatLog(
            KQ_ChatInfo.Now(GROUP_TYPE.CHAT_GUILD, SHOW_TYPE.None, Localization.Get(strKEY))
        );
        vGuild.a_iTeam = iTeam;
        if (CurrentScreen is not KQ_SquareUI vTown)
            return;

        GuildUiHelper.ShowMessage(strKEY);
        vTown.SendCC_GUILD_LEAGUE(0);
    }

    private void OnGuildJoined(CS_GUILD_ACK vMSG)
    {
        var bOwn = vMSG.lTarget == Account.a_lSerialNO;
        if (!bOwn && KQ_GuildUI.Current != null)
        {
            Account.ForgetGuildMembers();
        }
        else if (bOwn && Account.a_vGuild == null && GetHost(GROUP_TYPE.CHAT_GUILD) is { } vSession)
        {
            vSession.a_iGroupID = vMSG.iValue;
            vSession.TryConnect();
            ReloadMembership(bMember: true);
        }
        else
        {
            return;
        }

        GuildLine(SHOW_KIND.Guild_Join, 0, vMSG.strName);
    }

    private void OnGuildLeft(CS_GUILD_ACK vMSG, SHOW_KIND eHow)
    {
        // What he was doing in the guild's hall vanishes with this. Whoever was away then has signed in without his
        // guild.
        if (eHow == SHOW_KIND.Guild_KickOut && vMSG.lTarget == Account.a_lSerialNO)
            Account.Start(TellAfterFight("text_key_guild_expelled"));

        if (GetHost(GROUP_TYPE.CHAT_GUILD) is not { a_iGroupID: not 0 } vSession)
            return;

        if (vMSG.lTarget == Account.a_lSerialNO)
        {
            vSession.a_iGroupID = 0;
            vSession.ShutDown(false);
            Account.a_vGuildMembers.Clear();
            Account.NoteGuildRequests(0);
            ReloadMembership(bMember: false);
        }
        else if (KQ_GuildUI.Current != null)
        {
            Account.ForgetGuildMembers();
        }
        else if (eHow == SHOW_KIND.Guild_KickOut)
        {
            return;
        }

        GuildLine(eHow, 0, vMSG.strName);
    }

    /// <summary>A fight is not covered: the chat tells it there, where he may not look.</summary>
    private static IEnumerator TellAfterFight(string strKEY)
    {
        while (CurrentScreen is null or KQ_PlayUI || KQ_ResMGR.a_inst.a_bIsSwitching)
            yield return null;

        GuildUiHelper.ShowMessage(strKEY);
    }

    // As a load, since an update would be refused for a full bag, and would put its wait popup over a fight.
    private void ReloadMembership(bool bMember)
    {
        Account.Start(Reload());

        IEnumerator Reload()
        {
            yield return Account.LoadFromAPI(KQ_AccountCtrl.STEP.API_GUILD_LOAD, null);
            if (bMember != (Account.a_vGuild != null))
            {
                Account.a_bDBSync = false;
            }
            // The others in the town learn of it too; the service writes the badge into the record.
            else if (CurrentScreen is KQ_SquareUI vTown)
            {
                vTown
                    .CheckSession(GROUP_TYPE.GAME_ROOM)
                    ?.SendCS_BROADCASTING(0, new CC_GUILD_LEAGUE { m_lUnitID = Account.a_lSerialNO });
            }
        }
    }
}
