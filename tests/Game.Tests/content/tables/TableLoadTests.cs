using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how the game loads the tables from files. Downloaded files are preferred to those that were installed with the
/// game.
/// </summary>
public sealed class TableLoadTests : IDisposable
{
    private const string Finished = "finished";
    private const string Failed = "failed";

    // A class that only the downloaded file has.
    private const int DownloadedClass = 9;

    // The first file. It begins with the table of classes.
    private static readonly KQ_ChartFILE ClassFile = KQ_ChartFILE.a_vGlobalFILEs[0];

    private readonly GameClient client = new();
    private readonly TempFolder emptyFolder = new();
    private readonly List<string> outcomes = [];

    private static string DownloadedClassFile => KQ_ChartMGR.m_strChartPath + "kq_class_chart.quib";

    private static KQ_ClassData Saber => KQ_ClassData.GetClassData(KQ_ClassType.saber)!;

    public void Dispose()
    {
        using (emptyFolder)
            client.Dispose();
    }

    internal void Note(string outcome) => outcomes.Add(outcome);

    [Fact]
    public void A_second_load_replaces_all_rows()
    {
        Assert.Equal(Finished, LoadAll());
        var saberBefore = Saber;

        // Some rows are also in lists of rows that belong together, here those of an explanation and of a buff.
        const int Explanation = 6;
        const int Buff = 5;
        int messageCount = KQ_MessageData.a_dicMessageDATA[Explanation].Count;
        int buffCount = BuffLinkData.a_dicBuffLinkData[Buff].Count;

        Assert.Equal(Finished, LoadAll());

        // The rows are new ones.
        Assert.NotSame(saberBefore, Saber);
        // The lists contain no row twice.
        Assert.Equal(messageCount, KQ_MessageData.a_dicMessageDATA[Explanation].Count);
        Assert.Equal(buffCount, BuffLinkData.a_dicBuffLinkData[Buff].Count);

        // The new rows refer to each other, not to old ones.
        Assert.All(Saber.a_vGEARs, Assert.NotNull);
        Assert.All(Saber.a_vSKILLs!, skill =>
            Assert.Same(Charts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, skill.a_iID), skill)
        );

        // The search by experience finds the new row of the highest level.
        Assert.Same(Charts.GetData<KQ_LevelData>(KQ_ChartType.Level, 100), KQ_LevelData.ExpToLevelData(long.MaxValue));
    }

    [Fact]
    public void A_downloaded_file_is_preferred_to_the_installed_one()
    {
        // This writes a downloaded file. Only that has the class for which the test searches.
        Download();

        client.Run(Charts.Load(ClassFile));

        Assert.NotNull(Charts.GetData<KQ_ClassData>(KQ_ChartType.Class, DownloadedClass));
    }

    [Fact]
    public void Each_frame_loads_one_table_of_a_file()
    {
        Download((KQ_ChartType.Level, ["iID=1 lEXP=7"]));
        var load = Charts.Start(Charts.Load(ClassFile));
        WaitForFirstTable();

        // The table of levels is the third one, so it is loaded two frames after the first.
        client.Step();
        Assert.Null(Charts.GetData<KQ_LevelData>(KQ_ChartType.Level, 1));
        client.Step();
        Assert.Equal(7, Charts.GetData<KQ_LevelData>(KQ_ChartType.Level, 1)!.a_lEXP);

        // Three tables are loaded now. After the last one, the load needs one more frame to end.
        int remainingTables = ClassFile.m_vChartTypes.Length - 3;
        client.Step(remainingTables);
        Assert.False(load.IsDone);
        client.Step();
        Assert.True(load.IsDone);
    }

    [Fact]
    public void A_large_table_takes_several_frames_and_then_appears_as_a_whole()
    {
        const int RowCount = 2000;
        string[] rows = [.. Enumerable.Range(1, RowCount).Select(id => $"iID={id}")];
        Download((KQ_ChartType.Formula, rows));
        var formulas = Charts.GetChartDB(KQ_ChartType.Formula)!.GetDIC();

        Charts.Start(Charts.Load(ClassFile));
        WaitForFirstTable();

        // Three frames are not enough for this table.
        client.Step(3);
        Assert.Empty(formulas);

        client.WaitFor(() => formulas.Count > 0);
        Assert.Equal(RowCount, formulas.Count);
    }

    [Fact]
    public void Instead_of_a_damaged_download_the_installed_file_is_used_until_the_next_patch()
    {
        KQ_ResMGR.a_inst.SaveLocalConfig(iVersion: 500);
        Directory.CreateDirectory(KQ_ChartMGR.m_strChartPath);

        // A file with only zeros is damaged.
        File.WriteAllBytes(DownloadedClassFile, new byte[64]);

        Assert.Equal(Finished, LoadAll());
        Assert.NotNull(Saber);

        // Version 0 makes the next start download everything again.
        var config = KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath);
        Assert.Equal(0, KQ_JSONCtrl.GetINT(config, "Bundle Version", -1));
    }

    [Fact]
    public void Loading_fails_without_a_readable_file_and_can_succeed_later()
    {
        // There is no installed file, and the downloaded one was cut off.
        Device.Current.ShippedFolder = emptyFolder.Path;
        Directory.CreateDirectory(KQ_ChartMGR.m_strChartPath);
        File.WriteAllText(DownloadedClassFile, "cut");
        client.ExpectError("no readable copy");

        Assert.Equal(Failed, LoadAll());
        Assert.True(Charts.a_bLoadFailed);

        // Now the installed files are there.
        Device.Current.ShippedFolder = Repository.BuiltContent;
        Assert.Equal(Finished, LoadAll());
    }

    [Fact]
    public void Two_loads_at_the_same_time_create_every_row_only_once()
    {
        Charts.Initialize(new Callback(this, nameof(Note), "first"));

        // The second load begins after the first one has loaded a few tables.
        client.WaitFor(() => KQ_ClassData.GetClassData(KQ_ClassType.saber) != null);
        Charts.Initialize(new Callback(this, nameof(Note), "second"));
        client.WaitFor(() => outcomes.Count == 2);

        // A list outside of the tables has no row twice, and all items refer to the current rows.
        Assert.Equal(Charts.GetRows<KQ_ReinforceData>(KQ_ChartType.Reinforce), KQ_ReinforceData.a_vDATA);
        Assert.All(Saber.a_vGEARs, gear =>
            Assert.Same(KQ_ItemData.GetItemData(gear!.a_vItemData!.a_iID), gear.a_vItemData)
        );
    }

    [Fact]
    public void A_table_keeps_the_order_of_its_file_and_the_last_row_with_the_same_id()
    {
        string withoutId = "lEXP=3";
        Fill(KQ_ChartType.Level, "iID=5 lEXP=1", "iID=0", withoutId, "iID=2", "iID=5 lEXP=9");

        var rows = Charts.GetRows<KQ_LevelData>(KQ_ChartType.Level).ToList();

        // Rows without an ID are left out. The last row has taken the place of the first one.
        Assert.Equal([5, 2], rows.Select(row => row.a_iID));
        Assert.Equal(9, rows[0].a_lEXP);
    }

    [Fact]
    public void A_row_is_not_found_in_a_table_of_another_type_or_manager()
    {
        Fill(KQ_ChartType.Level, "iID=5");
        Assert.Null(Charts.GetData<KQ_ClassData>(KQ_ChartType.Level, 5));

        // One manager has the tables of the game, and the other those of the level.
        Assert.Null(Charts.GetChartDB(KQ_ChartType.Trigger));
        Assert.Null(KQ_GameMGR.a_inst.GetChartDB(KQ_ChartType.Level));
    }

    [Fact]
    public void A_table_without_a_class_for_its_rows_stays_empty()
    {
        // The game never uses this table, so there is no class for its rows.
        Fill(KQ_ChartType.MonSpawn, "iID=1");

        Assert.Empty(Charts.GetDic<KQ_ChartDB>(KQ_ChartType.MonSpawn)!.GetDIC());
    }

    /// <summary>Writes a downloaded file with <see cref="DownloadedClass"/> and these tables.</summary>
    private static void Download(params (KQ_ChartType Type, string[] Rows)[] tables)
    {
        Directory.CreateDirectory(KQ_ChartMGR.m_strChartPath);
        KQ_JSONCtrl.SaveToFile(
            DownloadedClassFile,
            Document(ClassFile, [(KQ_ChartType.Class, [$"iID={DownloadedClass}"]), .. tables])
        );
    }

    /// <summary>Waits until the first table of the downloaded file is loaded.</summary>
    private void WaitForFirstTable() =>
        client.WaitFor(() => Charts.GetData<KQ_ClassData>(KQ_ChartType.Class, DownloadedClass) != null);

    /// <summary>Loads all tables, and returns which of the two callbacks has run.</summary>
    private string LoadAll()
    {
        outcomes.Clear();
        Charts.Initialize(new Callback(this, nameof(Note), Finished), new Callback(this, nameof(Note), Failed));
        client.WaitFor(() => outcomes.Count > 0);
        return Assert.Single(outcomes);
    }
}
