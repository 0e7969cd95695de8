namespace Orvane.Game;

// The wars' share of the guild screen. A panel stays abstract until it is built.

/// <summary>The battle tab. Its layout says that the wars have not begun.</summary>
public class KQ_GuildBattleInnerFrame : KQ_GuildViewInnerFrameBase;

/// <summary>What the territories pay.</summary>
public abstract class KQ_GuildTerritoryRewardMgrCtrl : KQ_SimpleComp;

/// <summary>The territories that the guild aims at.</summary>
public abstract class KQ_GuildTerritoryTargetSettingCtrl : KQ_SimpleComp;

/// <summary>Picks the member for a place in the formation.</summary>
public abstract class KQ_GuildTerritoryInviteMgrCtrl : KQ_SimpleComp
{
    public abstract void ResetCTRL(KQ_GuildMemberItemCtrl vSlot, int iSlotIndex);
}

/// <summary>The formation.</summary>
public abstract class KQ_GuildTerritoryMemberMgrCtrl : KQ_SimpleComp
{
    public abstract void ClearSelectBotData(int iSlotIndex);

    public abstract void ClearBot(int iSlotIndex);
}
