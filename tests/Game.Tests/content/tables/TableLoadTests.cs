using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

public sealed class TableLoadTests : IDisposable
{
    private static readonly KQ_ChartFILE ClassFile = KQ_ChartFILE.a_vGlobalFILEs[0];

    private readonly GameClient client = new();
    private readonly TempFolder emptyFolder = new();
    private readonly List<string> outcomes = [];

    private string Downloaded => KQ_ChartMGR.m_strChartPath + "kq_class_chart.quib";

    public void Dispose()
    {
        using (emptyFolder)
            client.Dispose();
    }

    internal void Note(string outcome) => outcomes.Add(outcome);

    [Fact]
    public void The_shipped_tables_load_and_a_second_load_replaces_all_rows()
    {
        Assert.Equal("finished", LoadAll());
        var first = KQ_ClassData.GetClassData(KQ_ClassType.saber)!;
        var (steps, options) = (KQ_MessageData.a_dicMessageDATA[6].Count, BuffLinkData.a_dicBuffLinkData[5].Count);

        Assert.Equal("finished", LoadAll());

        var second = KQ_ClassData.GetClassData(KQ_ClassType.saber)!;
        Assert.NotSame(first, second);
        Assert.All(second.a_vGEARs, Assert.NotNull);
        Assert.All(second.a_vSKILLs!, skill =>
            Assert.Same(Charts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, skill.a_iID), skill)
        );
        Assert.Equal(
            (steps, options),
            (KQ_MessageData.a_dicMessageDATA[6].Count, BuffLinkData.a_dicBuffLinkData[5].Count)
        );
        Assert.Same(Charts.GetData<KQ_LevelData>(KQ_ChartType.Level, 100), KQ_LevelData.ExpToLevelData(long.MaxValue));
    }

    [Fact]
    public void A_downloaded_table_file_is_preferred_and_loads_one_table_per_frame()
    {
        Directory.CreateDirectory(KQ_ChartMGR.m_strChartPath);
        KQ_JSONCtrl.SaveToFile(
            Downloaded,
            Document(ClassFile, (KQ_ChartType.Class, ["iID=9"]), (KQ_ChartType.Level, ["iID=1 lEXP=7"]))
        );

        var coroutine = Charts.Start(Charts.Load(ClassFile));
        client.WaitFor(() => Charts.GetData<KQ_ClassData>(KQ_ChartType.Class, 9) != null);
        client.Step();
        Assert.Null(Charts.GetData<KQ_LevelData>(KQ_ChartType.Level, 1));
        client.Step();
        Assert.Equal(7, Charts.GetData<KQ_LevelData>(KQ_ChartType.Level, 1)!.a_lEXP);
        client.Step(ClassFile.m_vChartTypes.Length - 3);
        Assert.False(coroutine.IsDone);
        client.Step();
        Assert.True(coroutine.IsDone);
    }

    [Fact]
    public void A_large_table_loads_over_several_frames_and_becomes_visible_all_at_once()
    {
        string[] rows = [.. Enumerable.Range(1, 2000).Select(id => $"iID={id}")];
        Directory.CreateDirectory(KQ_ChartMGR.m_strChartPath);
        KQ_JSONCtrl.SaveToFile(
            Downloaded,
            Document(ClassFile, (KQ_ChartType.Class, ["iID=9"]), (KQ_ChartType.Formula, rows))
        );
        var formulas = Charts.GetChartDB(KQ_ChartType.Formula)!.GetDIC();

        Charts.Start(Charts.Load(ClassFile));
        client.WaitFor(() => Charts.GetData<KQ_ClassData>(KQ_ChartType.Class, 9) != null);
        client.Step(3);
        Assert.Empty(formulas);
        client.WaitFor(() => formulas.Count > 0);
        Assert.Equal(rows.Length, formulas.Count);
    }

    [Fact]
    public void A_damaged_download_is_replaced_by_the_shipped_copy_until_the_next_patch()
    {
        KQ_ResMGR.a_inst.SaveLocalConfig(500);
        Directory.CreateDirectory(KQ_ChartMGR.m_strChartPath);
        File.WriteAllBytes(Downloaded, new byte[64]);

        Assert.Equal("finished", LoadAll());

        Assert.NotNull(KQ_ClassData.GetClassData(KQ_ClassType.blade));
        Assert.Equal(0, KQ_JSONCtrl.GetINT(KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath), "Bundle Version", -1));
    }

    [Fact]
    public void Table_loading_fails_without_a_readable_copy_and_can_succeed_later()
    {
        Device.Current.ShippedFolder = emptyFolder.Path;
        Directory.CreateDirectory(KQ_ChartMGR.m_strChartPath);
        File.WriteAllText(Downloaded, "cut");
        client.ExpectError("no readable copy");

        Assert.Equal("failed", LoadAll());
        Assert.True(Charts.a_bLoadFailed);

        Device.Current.ShippedFolder = Repository.BuiltContent;
        Assert.Equal("finished", LoadAll());
    }

    [Fact]
    public void Overlapping_table_loads_create_every_row_only_once()
    {
        Charts.Initialize(new Callback(this, nameof(Note), "first"));
        client.WaitFor(() => KQ_ClassData.GetClassData(KQ_ClassType.saber) != null);
        Charts.Initialize(new Callback(this, nameof(Note), "second"));
        client.WaitFor(() => outcomes.Count == 2);

        Assert.Equal(Charts.GetRows<KQ_ReinforceData>(KQ_ChartType.Reinforce), KQ_ReinforceData.a_vDATA);
        Assert.All(KQ_ClassData.GetClassData(KQ_ClassType.saber)!.a_vGEARs, gear =>
            Assert.Same(KQ_ItemData.GetItemData(gear!.a_vItemData!.a_iID), gear.a_vItemData)
        );
    }

    [Fact]
    public void Tables_keep_only_positive_ids_in_order_and_return_null_for_missing_rows()
    {
        Fill(KQ_ChartType.Level, "iID=5 lEXP=1", "iID=0", "lEXP=3", "iID=2", "iID=5 lEXP=9");
        Fill(KQ_ChartType.MonSpawn, "iID=1");

        Assert.Equal(
            [(5, 9), (2, 0)],
            Charts.GetRows<KQ_LevelData>(KQ_ChartType.Level).Select(row => (row.a_iID, row.a_lEXP))
        );
        Assert.Null(Charts.GetData<KQ_ClassData>(KQ_ChartType.Level, 5));
        Assert.Null(Charts.GetChartDB(KQ_ChartType.Trigger));
        Assert.Null(KQ_GameMGR.a_inst.GetChartDB(KQ_ChartType.Level));
        Assert.Empty(Charts.GetDic<KQ_ChartDB>(KQ_ChartType.MonSpawn)!.GetDIC());
    }

    private string LoadAll()
    {
        outcomes.Clear();
        Charts.Initialize(new Callback(this, nameof(Note), "finished"), new Callback(this, nameof(Note), "failed"));
        client.WaitFor(() => outcomes.Count > 0);
        return Assert.Single(outcomes);
    }
}
