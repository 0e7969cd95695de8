namespace Orvane.Game;

// The result window's way out of a guild war. Nothing is reported until the wars have their calls.
public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_GUILD_PLUNDER_RESULT(
        bool bSuccess, long lTerritoryPoint, long lPlunderPoint, long lBattlePoint, Callback? onFinish) => DoAPI_MISSIONS_UPDATE(onFinish);
}
