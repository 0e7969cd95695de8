using System.Globalization;
using static Orvane.Game.KQ_GuildCSAction;

namespace Orvane.Game;

// Handles the service's notices to the members of a guild. Also when the player has joined or left a guild themselves,
// their client changes the account only when the notice comes.
public partial class KQ_NetworkCtrl
{
    /// <summary>
    /// Handles a notice about the player's guild, or about its core, which other guilds attack in the plunder. What its
    /// values mean depends on the action.
    /// </summary>
    public virtual void OnCS_GUILD_ACK(KQ_Session? vHOST, CS_GUILD_ACK vMSG)
    {
        if (vHOST == null)
            return;

        var vGuild = Account.a_vGuild;
        var iTarget = unchecked((int)vMSG.lTarget);
        var bIsAboutPlayer = vMSG.lTarget == Account.a_lSerialNO;
        switch ((KQ_GuildCSAction)vMSG.btAction)
        {
            case join when bIsAboutPlayer:
                OnPlayerJoinedGuild(iGuildNo: vMSG.iValue, vMSG.strName);
                break;
            case join:
                OnOtherMemberJoined(vMSG.strName);
                break;
            case secede when bIsAboutPlayer:
                OnPlayerLeftGuild(vMSG.strName, SHOW_KIND.Guild_Leave);
                break;
            case secede:
                OnOtherMemberLeft(vMSG.strName, SHOW_KIND.Guild_Leave);
                break;
            case KickOut when bIsAboutPlayer:
                OnPlayerLeftGuild(vMSG.strName, SHOW_KIND.Guild_KickOut);
                break;
            case KickOut:
                OnOtherMemberLeft(vMSG.strName, SHOW_KIND.Guild_KickOut);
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
                OnGuildSkillUp(vGuild, vSkill, iLevel: vMSG.iValue);
                break;
            case CoreGen when vGuild != null:
                OnGuildCore(vGuild, vMSG);
                break;
            case LeagueChange when vGuild != null:
                OnGuildLeague(vGuild, iTeam: iTarget);
                break;
            case requests:
                Account.NoteGuildRequests(vMSG.iValue);
                break;
            case invited when vGuild == null:
                OnGuildInvited(vMSG.strName);
                break;
            case honour when vGuild != null:
                Account.NoteGuildHonour(vGuild, iGuildHonor: vMSG.iValue, vMSG.lTarget, iHonor: vMSG.iSecond);
                break;
            case posts when !bIsAboutPlayer:
                Account.NoteGuildPosts();
                break;
            case Attack:
                AddGuildChatLine(SHOW_KIND.Guild_Attack, iTarget, vMSG.strName);

                // Highlights the button that leads to the plunder.
                CurrentScreen?.OnPlunderOutlune(bActive: true);
                break;
            case CoreAlive:
                // This notice sends the guild's rank as the target, and its points as text.
                int.TryParse(vMSG.strName, CultureInfo.InvariantCulture, out var iPoints);
                PlunderStage()?.a_vGamePanel.OrNull()?.ResetPlunderScoreboard(iTarget, iPoints);
                AddGuildChatLine(SHOW_KIND.Guild_CoreAlive, iTarget, vMSG.strName);
                break;
        }
    }

    /// <summary>
    /// Loads what may have changed while the guild's chat was disconnected, because the service does not repeat missed
    /// notices. Join requests are not loaded: the service sends their number when a member connects.
    /// </summary>
    private void CatchUpWithGuild(KQ_Session vHOST)
    {
        if (vHOST.a_eType != GROUP_TYPE.CHAT_GUILD)
            return;

        Account.Start(Account.ReloadGuildInBackground());
        Account.NoteGuildRequests(iCount: 0);
        Account.NoteGuildPosts();
    }

    /// <summary>Tells the player in the chat that a guild has invited them, and marks the guild button.</summary>
    private static void OnGuildInvited(string strGuild)
    {
        var strText = Localization.Format("text_key_guild_invitation", ColourTags.Escape(strGuild));
        KQ_ChattingMGR.a_inst.AddChatLog(KQ_ChatInfo.Now(KQ_ChatInfo.World, SHOW_TYPE.Guild, strText));
        Sounds.Play("ui_notice");
        Account.NoteGuildRequests(iCount: 1);
    }

    /// <summary>Adds a line about the guild to the chat.</summary>
    private static void AddGuildChatLine(SHOW_KIND eKind, int iValue, string strName) =>
        KQ_ChatCtrl.GuildNotice(SHOW_TYPE.Guild, eKind, iValue, strName);

    /// <summary>
    /// Announces the guild's new grade. A new grade also brings skill points, and raises the weapon skill, whose level
    /// is always the same as the grade.
    /// </summary>
    private static void OnGuildGrade(int iGrade)
    {
        AddGuildChatLine(SHOW_KIND.Level, iGrade, "");
        if (KQ_GuildUI.Current is { } vScreen)
        {
            // This screen shows all of that, so load the guild again.
            var onLoaded = new Callback(vScreen, nameof(KQ_GuildUI.ShowHonour));
            Account.Start(Account.DoAPI_GUILD_LOAD(onLoaded));
            return;
        }

        // Elsewhere, only the skill matters, because it makes the hero stronger.
        var vWeaponSkill = Account.a_vGuild?.SkillOf(KQ_GuildSkillKind.WeaponBuff);
        vWeaponSkill?.a_btLevel = byte.CreateSaturating(iGrade);
    }

    /// <summary>Gives a member a new position, updates the guild screen and adds a line to the chat.</summary>
    private static void OnGuildPosition(CS_GUILD_ACK vMSG)
    {
        var ePosition = (KQ_GuildMemberPositionType)vMSG.iValue;
        Account.GetGuildMember(vMSG.lTarget)?.a_eMemberPosition = ePosition;
        UpdateOwnPosition(vMSG, ePosition);
        KQ_GuildUI.Current?.OnPositionChanged(ePosition);
        AddGuildChatLine(SHOW_KIND.Guild_Position, vMSG.iValue, vMSG.strName);
    }

    /// <summary>
    /// Updates the player's own position if the notice concerns them. The position is stored apart from the list of
    /// members, because it is needed on every tab, also while the members are not loaded.
    /// </summary>
    private static void UpdateOwnPosition(CS_GUILD_ACK vMSG, KQ_GuildMemberPositionType ePosition)
    {
        var vOwn = Account.a_vGuildPersonalInfo;
        if (ePosition == KQ_GuildMemberPositionType.owner)
        {
            // The notice contains the name of the new owner. The former owner becomes a normal member.
            if (vMSG.strName == Account.a_strNickName)
                vOwn.a_ePosition = KQ_GuildMemberPositionType.owner;
            else if (vOwn.a_ePosition == KQ_GuildMemberPositionType.owner)
                vOwn.a_ePosition = KQ_GuildMemberPositionType.member;
        }
        else if (vMSG.lTarget == Account.a_lSerialNO)
        {
            vOwn.a_ePosition = ePosition;
        }
    }

    private static void OnGuildSkillsReset(KQ_Guild vGuild)
    {
        // The first skill rises with the guild's grade and is never reset.
        foreach (var vSkill in vGuild.a_vSKILLs.Skip(1))
            SetGuildSkill(vGuild, vSkill, btLevel: 0);

        AddGuildChatLine(SHOW_KIND.Guild_SkillReset, iValue: 0, "");
    }

    private static void OnGuildSkillUp(KQ_Guild vGuild, KQ_GuildSkill vSkill, int iLevel)
    {
        SetGuildSkill(vGuild, vSkill, unchecked((byte)iLevel));
        AddGuildChatLine(SHOW_KIND.Guild_SkillUp, iLevel, vSkill.Row?.a_strNoun ?? "");
    }

    /// <summary>
    /// Sets the level of a skill, and spends or returns the skill points for it. For the owner, who has changed the
    /// skill, the reply to that request has already set the points.
    /// </summary>
    private static void SetGuildSkill(KQ_Guild vGuild, KQ_GuildSkill vSkill, byte btLevel)
    {
        var iAddedLevels = btLevel - vSkill.a_btLevel;
        var iSpentPoints = iAddedLevels * (vSkill.Row?.a_iNeedSkillPoint ?? 0);
        if (Account.a_vGuildPersonalInfo.a_ePosition != KQ_GuildMemberPositionType.owner)
            vGuild.a_btSkillPoint = byte.CreateSaturating(vGuild.a_btSkillPoint - iSpentPoints);

        vSkill.a_btLevel = btLevel;
    }

    /// <summary>
    /// Announces that the core of a guild or bronze team was destroyed or has returned. For the player's own core, also
    /// updates the timer in the plunder.
    /// </summary>
    private static void OnGuildCore(KQ_Guild vGuild, CS_GUILD_ACK vMSG)
    {
        var iTeam = KQ_Guild.GetTeam(unchecked((int)vMSG.lTarget));
        var bIsBronzeTeam = KQ_Guild.GetLeague(iTeam) == KQ_GuildLeague.Bronze;
        var strOwner = bIsBronzeTeam ? Localization.Format("text_key_format_team", iTeam + 1) : vMSG.strName;
        AddGuildChatLine(SHOW_KIND.Guild_Core, vMSG.iValue, strOwner);
        if (vMSG.lTarget != vGuild.a_iMyGuildOrTeamNumber)
            return;

        KQ_ResMGR.a_inst.a_iMyGuildCoreTime = vMSG.iSecond;
        PlunderStage()?.AllyGuildCoreTimer(vMSG.iSecond);
    }

    /// <summary>
    /// Moves the guild to the other league, and says so in the chat. In the town, a message shows it too, and the other
    /// players there see the guild's new league.
    /// </summary>
    private static void OnGuildLeague(KQ_Guild vGuild, int iTeam)
    {
        // If the guild was loaded just before this notice came, it already has its new team.
        var eLeague = KQ_Guild.GetLeague(iTeam);
        if (eLeague == vGuild.a_eLeague)
            return;

        var bIsPromoted = eLeague == KQ_GuildLeague.Master;
        var strKEY = bIsPromoted ? "text_key_ui_guild_looting_msg_0" : "text_key_ui_guild_team_looting_msg_1";
        var vLine = KQ_ChatInfo.Now(GROUP_TYPE.CHAT_GUILD, SHOW_TYPE.None, Localization.Get(strKEY));
        KQ_ChattingMGR.a_inst.AddChatLog(vLine);
        vGuild.a_iTeam = iTeam;
        if (CurrentScreen is not KQ_SquareUI vTown)
            return;

        GuildUiHelper.ShowMessage(strKEY);
        vTown.SendCC_GUILD_LEAGUE(KQ_OBJBase.EveryoneInRoom);
    }

    /// <summary>Connects the player to the chat of the guild that they have joined, and loads the guild.</summary>
    private void OnPlayerJoinedGuild(int iGuildNo, string strPlayer)
    {
        // If the guild has been loaded since then, its chat is connected already.
        var vSession = GetHost(GROUP_TYPE.CHAT_GUILD);
        if (Account.a_vGuild != null || vSession == null)
            return;

        vSession.a_iGroupID = iGuildNo;
        vSession.TryConnect();
        ReloadMembership(bMember: true);
        AddGuildChatLine(SHOW_KIND.Guild_Join, iValue: 0, strPlayer);
    }

    /// <summary>Makes an open guild screen load the members again, because there is a new one.</summary>
    private static void OnOtherMemberJoined(string strMember)
    {
        if (KQ_GuildUI.Current == null)
            return;

        Account.ForgetGuildMembers();
        AddGuildChatLine(SHOW_KIND.Guild_Join, iValue: 0, strMember);
    }

    /// <summary>
    /// Disconnects the player from the chat of the guild that they have left, and loads the account's state without the
    /// guild.
    /// </summary>
    private void OnPlayerLeftGuild(string strPlayer, SHOW_KIND eHow)
    {
        // If the player was expelled while they were offline, they have signed in without a guild. Then there is
        // nothing to disconnect or to load.
        var vSession = GetHost(GROUP_TYPE.CHAT_GUILD);
        if (vSession == null || vSession.a_iGroupID == 0)
            return;

        vSession.a_iGroupID = 0;
        vSession.ShutDown(bAtOnce: false);
        Account.a_vGuildMembers.Clear();
        Account.NoteGuildRequests(iCount: 0);
        ReloadMembership(bMember: false);
        AddGuildChatLine(eHow, iValue: 0, strPlayer);
    }

    /// <summary>
    /// Tells the player that another member has left or was expelled, and makes an open guild screen load the members
    /// again.
    /// </summary>
    private void OnOtherMemberLeft(string strMember, SHOW_KIND eHow)
    {
        // The notice may arrive after the player has left the guild themselves, and with it the guild's chat.
        var bIsInGuildChat = GetHost(GROUP_TYPE.CHAT_GUILD) is { a_iGroupID: not 0 };
        if (!bIsInGuildChat)
            return;

        var bIsOnGuildScreen = KQ_GuildUI.Current != null;
        if (bIsOnGuildScreen)
            Account.ForgetGuildMembers();

        // Only the guild screen reports that a member was expelled.
        if (bIsOnGuildScreen || eHow != SHOW_KIND.Guild_KickOut)
            AddGuildChatLine(eHow, iValue: 0, strMember);
    }

    /// <summary>
    /// Loads the player's guild after they have joined or left one. This is a load and not an update, because an update
    /// would be refused while the player's bag is full, and would show its wait popup during a fight.
    /// </summary>
    /// <param name="bMember">True if the player should have a guild now.</param>
    private void ReloadMembership(bool bMember)
    {
        Account.Start(Reload());

        IEnumerator Reload()
        {
            yield return Account.LoadFromAPI(KQ_AccountCtrl.STEP.API_GUILD_LOAD, vWaitUI: null);

            var bHasGuild = Account.a_vGuild != null;
            if (bHasGuild == bMember)
            {
                ShowGuildInTown();
            }
            else
            {
                // The service disagrees. This makes the next request load the whole account first.
                Account.a_bDBSync = false;
            }
        }
    }

    /// <summary>If the player is in the town, shows the others there which guild the player has now.</summary>
    private static void ShowGuildInTown()
    {
        if (CurrentScreen is not KQ_SquareUI vTown)
            return;

        if (Account.a_vGuild != null)
        {
            vTown.SendCC_GUILD_LEAGUE(KQ_OBJBase.EveryoneInRoom);
            return;
        }

        // An empty message means that the player has left the guild.
        var vSession = vTown.CheckSession(GROUP_TYPE.GAME_ROOM);
        vSession?.SendCS_BROADCASTING(
            KQ_OBJBase.EveryoneInRoom,
            new CC_GUILD_LEAGUE { m_lUnitID = Account.a_lSerialNO }
        );
    }
}
