using Microsoft.Data.Sqlite;

namespace Orvane.Service;

/// <summary>
/// The database's file and its spare copy in a data folder. Nothing here ever deletes or writes over accounts.
/// </summary>
public sealed class AccountStore(string dataFolder)
{
    private readonly string file = Path.Combine(dataFolder, "service.db");
    private readonly string spare = Path.Combine(dataFolder, "spare.db");

    /// <summary>When the spare copy was made; null when there is none, or none that is sound.</summary>
    public DateTime? BackupDate => Database.IsSound(spare) ? File.GetLastWriteTime(spare) : null;

    /// <summary>
    /// Sets the damaged database aside and goes back to the spare copy. It leaves a running service alone.
    /// </summary>
    public void RestoreBackup() => SetAside([], () => AtomicFile.Write(file, File.ReadAllBytes(spare)));

    /// <summary>Sets the damaged database and its spare copy aside, so that the next service makes a new one.</summary>
    public void StartOver() => SetAside([spare], () => { });

    internal Database Open()
    {
        // Beginning afresh would look like success, and the empty database would then replace the spare copy too.
        if (File.Exists(spare) && new FileInfo(file) is not { Exists: true, Length: > 0 })
            throw new ServiceException(ServiceError.DamagedData, $"{file} is missing or empty.");
        try
        {
            return new Database(file, Schema.Migrations);
        }
        catch (SqliteException failure)
        {
            throw new ServiceException(ServiceException.ErrorOf(failure), $"{file}: {failure.Message}");
        }
    }

    internal void RenewSpare(Database db)
    {
        try
        {
            db.CopyTo(spare);
        }
        catch (Exception failure) when (failure is SqliteException or IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The spare copy of the database stays as it was: {failure.Message}");
        }
    }

    private void SetAside(string[] others, Action then)
    {
        using var sole = ServiceProcess.TryLock(dataFolder);
        if (sole == null)
            return;
        string aside = Directory
            .CreateDirectory(Path.Combine(dataFolder, $"damaged-{DateTime.Now:yyyyMMdd-HHmmss-fff}"))
            .FullName;

        // The journal goes too, or its pages would be laid over what takes the file's place.
        foreach (string part in others.Concat([file, file + "-wal", file + "-shm"]).Where(File.Exists))
            File.Move(part, Path.Combine(aside, Path.GetFileName(part)));
        then();
    }
}
