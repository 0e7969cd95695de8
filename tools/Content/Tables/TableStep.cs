using System.Text;
using Orvane.Game;

namespace Orvane.Content;

internal sealed class TableStep : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Write;

    public override void Run(ContentBuild build)
    {
        var tables = new TableSet(build);
        if (tables.IsEmpty)
            return;
        foreach (var rule in InstantiateSubclassesOf<TableRule>())
            rule.Run(tables, build);

        Parallel.ForEach(KQ_ChartFILE.a_vGlobalFILEs, file => PublishForGame(build, tables, file, level: null));
        Parallel.ForEach(tables.Levels, level => PublishForGame(build, tables, KQ_ChartFILE.OfLevel(level), level));
        PublishForService(build, tables);
    }

    private static void PublishForService(ContentBuild build, TableSet tables)
    {
        var document = JsonNode.Object();
        foreach (var (name, rows) in tables.ServiceTables)
            document[name] = JsonNode.Array(rows.Select(row => row.ToJson()));
        string text = document.ToString();
        string fingerprint = ContentBuild.FingerprintOf([text]);
        build.Publish(KQ_ChartFILE.m_strServiceFile, fingerprint, () => Encoding.UTF8.GetBytes(text));
    }

    private static void PublishForGame(ContentBuild build, TableSet tables, KQ_ChartFILE file, string? level)
    {
        var document = JsonNode.Object();
        foreach (var (name, type) in file.m_vChartNames.Zip(file.m_vChartTypes))
            document[name] = JsonNode.Array(tables.RowsForLevel(type, level).Select(row => row.ToJson()));

        string path = KQ_ChartMGR.m_strCHART_PATH.TrimStart('/') + file.m_strFileName + KQ_ChartMGR.m_strChartExt;
        string fingerprint = ContentBuild.FingerprintOf([document.ToString()]);
        build.Publish(path, fingerprint, () => DataFile.Encode(document, DataFile.PassPhraseOf(path)));
    }
}
