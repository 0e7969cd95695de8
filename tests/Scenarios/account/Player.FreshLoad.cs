using System.Reflection;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Scenarios;

public partial class Player
{
    /// <summary>
    /// Fails unless resources, heroes, items, costumes, skills and stages here are what a new start would load.
    /// A second client does the loading, so this player's game is left as it is.
    /// </summary>
    public void AssertInSync()
    {
        WaitFor(() => !Account.m_bAPIProcess);
        var (held, loaded) = (Ask(() => Describe(Account).ToList()), LoadAfresh());
        string[] differences =
            [.. held.Except(loaded).Select(line => $"here:  {line}"), .. loaded.Except(held).Select(line => $"fresh: {line}")];
        Client.MakeCurrent();
        if (differences.Length > 0 || !Account.a_bDBSync)
            Fail($"The account is not what a fresh load gives (in sync: {Account.a_bDBSync}):\n{string.Join('\n', differences)}");
    }

    private static IEnumerable<string> Describe(KQ_AccountCtrl account)
    {
        foreach (var type in Enum.GetValues<KQ_ResourceType>())
            yield return $"{type} {account.GetResources(type)}";
        foreach (var hero in account.Characters.Where(hero => hero.a_lSerialNO != 0))
        {
            string who = $"hero {hero.a_lSerialNO}";
            yield return $"{who} {hero.ToAPI()}";
            foreach (var item in hero.a_vITEMs)
            {
                var worn = KQ_CharacterDB.GearSets.ToArray().Where(set => item is KQ_GearItem gear && hero.IsEquipped(gear, set));
                yield return $"{who} item {item.ToAPI()} worn in [{string.Join(' ', worn)}]";
            }

            foreach (var costume in hero.a_vCOSTUMEITEMs)
            {
                var worn = KQ_CharacterDB.GearSets.ToArray().Where(set => hero.IsCostumeEquipped(costume, set));
                yield return $"{who} costume {(costume.m_lGUID, costume.m_eGrade, costume.m_iUpgrade, costume.m_eElementType)} "
                    + $"locked {costume.m_bLock} with [{string.Join(' ', costume.m_vUseSTATs)}] worn in [{string.Join(' ', worn)}] "
                    + $"on [{string.Join(' ', costume.m_ePartID)}] element in [{string.Join(' ', costume.m_bEquipElement)}]";
            }

            foreach (var (set, selected) in hero.a_dicSelectCOSTUMEs.Index())
                yield return $"{who} set {set} [{string.Join(' ', selected.Keys.Order())}] {hero.a_vEquipElementCOSTUMEs[set]?.a_lGUID}";
            yield return $"{who} costume stats {string.Join(' ', Enum.GetValues<KQ_StatType>().Select(stat => hero.GetCostumeSTAT(stat)))}";

            var served = hero.a_vMercenaryData;
            yield return $"{who} points {served.a_iMercenaryPoint} {served.a_iCommandPoint} training {served.a_iMiniGameScore}";

            foreach (var skill in hero.a_dicSKILLs.Values)
                yield return $"{who} skill {skill.ToAPI()} equipped {hero.IsEquippedSkills(skill)}";

            // Merely looking at a stage makes an empty record of it.
            foreach (var stage in hero.a_dicSTAGEs.Values.Where(stage => stage.GetBestRank() != KQ_StageResult.None))
                yield return $"{who} stage {stage.ToAPI()}";
        }
    }

    private List<string> LoadAfresh()
    {
        var (serial, shard, address, now) =
            Ask(() => (Account.a_lSerialNO, Account.a_strGameDB, KQ_APICtrl.GetURL(), Account.GetServerDateNow()));
        string shipped = Device.ShippedFolder;
        using var twin = new TestClient();
        twin.UseDevice(DataFolder, shipped);
        twin.AddLayouts(("scenes/bare", "<scene><KQ_UIBase /></scene>"));
        KQ_APICtrl.SetURL(address);
        KQ_GlobalChartMGR.a_inst.LoadNow(shipped + KQ_ChartMGR.m_strCHART_PATH);
        Scenes.Load("bare");

        // It takes the login's result over, since a second login would itself change the account.
        var account = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl;
        account.a_lSerialNO = serial;
        account.SetServerDateNow(now);
        typeof(KQ_AccountCtrl).GetField("m_strGameDB", BindingFlags.Instance | BindingFlags.NonPublic)!.SetValue(account, shard);
        twin.Run(account.LoadFromAPI(STEP.API_LOAD_ACCOUNT, null));
        twin.Run(account.LoadFromAPI(STEP.API_LOAD_COSTUME, null));
        account.UpdateSTATs();
        return [.. Describe(account)];
    }
}
