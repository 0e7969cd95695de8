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
    public void After_a_second_load_the_lists_of_rows_do_not_contain_the_old_ones()
    {
        // A message and a buff can have several rows, so the game keeps lists of these.
        const int Message = 6;
        const int Buff = 5;
        Assert.Equal(Finished, LoadAll());
        int rowsOfMessage = KQ_MessageData.a_dicMessageDATA[Message].Count;
        int rowsOfBuff = BuffLinkData.a_dicBuffLinkData[Buff].Count;

        Assert.Equal(Finished, LoadAll());

        // With the old rows, the lists would be longer.
        Assert.Equal(rowsOfMessage, KQ_MessageData.a_dicMessageDATA[Message].Count);
        Assert.Equal(rowsOfBuff, BuffLinkData.a_dicBuffLinkData[Buff].Count);
    }

    [Fact]
    public void After_a_second_load_the_game_finds_only_the_new_rows()
    {
        const int HighestLevel = 100;
        Assert.Equal(Finished, LoadAll());
        var oldSaber = Saber;

        Assert.Equal(Finished, LoadAll());
        Assert.NotSame(oldSaber, Saber);

        // The new saber has all of its gear, and new skills.
        var newSkills = Charts.GetRows<KQ_CharSkillData>(KQ_ChartType.CharSkill);
        Assert.All(Saber.a_vGEARs, Assert.NotNull);
        Assert.All(Saber.a_vSKILLs!, skill => Assert.Contains(skill, newSkills));

        // The game also finds the level of a hero by their experience. This must return a new row, too.
        var highestLevel = Charts.GetData<KQ_LevelData>(KQ_ChartType.Level, HighestLevel);
        Assert.Same(highestLevel, KQ_LevelData.ExpToLevelData(long.MaxValue));
    }

    [Fact]
    public void A_downloaded_file_is_preferred_to_the_installed_one()
    {
        // The downloaded file contains a class that the installed one does not have.
        WriteDownloadedFile();

        client.Run(Charts.Load(ClassFile));

        Assert.NotNull(Charts.GetData<KQ_ClassData>(KQ_ChartType.Class, DownloadedClass));
    }

    /// <summary>The loading screen would stutter if all tables were loaded in the same frame.</summary>
    [Fact]
    public void Each_frame_loads_one_table_of_a_file()
    {
        WriteDownloadedFile((KQ_ChartType.Level, ["iID=1"]));
        var levels = Charts.GetChartDB(KQ_ChartType.Level)!.GetDIC();
        var load = Charts.Start(Charts.Load(ClassFile));
        WaitForFirstTable();

        // The table of levels is the third one, so it is loaded two frames after the first.
        client.Step();
        Assert.Empty(levels);
        client.Step();
        Assert.Single(levels);

        // The load ends one frame after the last table.
        int tablesAfterLevels = ClassFile.m_vChartTypes.Length - 3;
        client.Step(tablesAfterLevels);
        Assert.False(load.IsDone);
        client.Step();
        Assert.True(load.IsDone);
    }

    [Fact]
    public void A_large_table_takes_several_frames_and_then_appears_as_a_whole()
    {
        // This file contains a small table of classes, and then a large table of formulas.
        const int RowCount = 2000;
        string[] rows = [.. Enumerable.Range(1, RowCount).Select(id => $"iID={id}")];
        WriteDownloadedFile((KQ_ChartType.Formula, rows));
        var formulas = Charts.GetChartDB(KQ_ChartType.Formula)!.GetDIC();

        Charts.Start(Charts.Load(ClassFile));
        WaitForFirstTable();

        // If the second table were small, it would be there after one frame.
        client.Step(3);
        Assert.Empty(formulas);

        client.WaitFor(() => formulas.Count > 0);
        Assert.Equal(RowCount, formulas.Count);
    }

    [Fact]
    public void If_a_download_is_damaged_the_installed_file_is_used_and_the_next_start_downloads_all_again()
    {
        // The device has downloaded version 500.
        KQ_ResMGR.a_inst.SaveLocalConfig(iVersion: 500);
        Directory.CreateDirectory(KQ_ChartMGR.m_strChartPath);

        // A file with only zeros is damaged.
        File.WriteAllBytes(DownloadedClassFile, new byte[64]);

        Assert.Equal(Finished, LoadAll());
        Assert.NotNull(Saber);

        // Version 0 makes the next start download everything.
        var settings = KQ_JSONCtrl.LoadFromFile(KQ_ResMGR.a_strConfigPath);
        Assert.Equal(0, KQ_JSONCtrl.GetINT(settings, "Bundle Version", iDefault: -1));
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
    public void After_two_loads_at_the_same_time_the_game_uses_only_the_rows_of_the_last_one()
    {
        Charts.Initialize(new Callback(this, nameof(Note), "first"));

        // The second load begins after the first one has loaded a few tables.
        client.WaitFor(() => KQ_ClassData.GetClassData(KQ_ClassType.saber) != null);
        Charts.Initialize(new Callback(this, nameof(Note), "second"));
        client.WaitFor(() => outcomes.Count == 2);

        // This list also contains the rows of the table. Those of the first load must be gone.
        Assert.Equal(Charts.GetRows<KQ_ReinforceData>(KQ_ChartType.Reinforce), KQ_ReinforceData.a_vDATA);

        // The gear of the saber consists of rows of the item table. They must be those that are in the table now.
        Assert.All(Saber.a_vGEARs, gear =>
            Assert.Same(KQ_ItemData.GetItemData(gear!.a_vItemData!.a_iID), gear.a_vItemData)
        );
    }

    [Fact]
    public void Of_two_rows_with_the_same_id_the_second_one_takes_the_place_of_the_first()
    {
        ReplaceTable(KQ_ChartType.Level, "iID=5 lEXP=1", "iID=2", "iID=5 lEXP=9");

        var rows = Charts.GetRows<KQ_LevelData>(KQ_ChartType.Level).ToList();

        Assert.Equal([5, 2], rows.Select(row => row.a_iID));
        Assert.Equal(9, rows[0].a_lEXP);
    }

    [Fact]
    public void Rows_without_an_id_are_left_out_and_the_others_keep_the_order_of_the_file()
    {
        string withoutId = "lEXP=3";
        ReplaceTable(KQ_ChartType.Level, "iID=5", "iID=0", withoutId, "iID=2");

        var rows = Charts.GetRows<KQ_LevelData>(KQ_ChartType.Level);

        Assert.Equal([5, 2], rows.Select(row => row.a_iID));
    }

    [Fact]
    public void A_row_is_not_found_if_the_caller_expects_another_type()
    {
        ReplaceTable(KQ_ChartType.Level, "iID=5");

        // The table contains levels, not classes.
        Assert.Null(Charts.GetData<KQ_ClassData>(KQ_ChartType.Level, 5));
    }

    /// <summary>One manager has the tables of the whole game, and another one has those of the current stage.</summary>
    [Fact]
    public void Each_manager_has_only_its_own_tables()
    {
        var managerOfGame = KQ_GlobalChartMGR.a_inst;
        var managerOfStage = KQ_GameMGR.a_inst;

        // Items are the same in the whole game, but each stage has its own triggers.
        Assert.Null(managerOfStage.GetChartDB(KQ_ChartType.Item));
        Assert.Null(managerOfGame.GetChartDB(KQ_ChartType.Trigger));
    }

    [Fact]
    public void A_table_without_a_class_for_its_rows_stays_empty()
    {
        // The game never uses this table, so there is no class for its rows. Loading it must not fail.
        ReplaceTable(KQ_ChartType.MonSpawn, "iID=1");

        Assert.Empty(Charts.GetDic<KQ_ChartDB>(KQ_ChartType.MonSpawn)!.GetDIC());
    }

    /// <summary>Writes a downloaded file with <see cref="DownloadedClass"/> and these tables.</summary>
    private static void WriteDownloadedFile(params (KQ_ChartType Type, string[] Rows)[] tables)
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
