using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Orvane.Service;

/// <summary>Why the service cannot start or save. The numbers are the exit codes of its process.</summary>
public enum ServiceError
{
    Other = 1,

    /// <summary>Another service is running on the data folder.</summary>
    InUse = 3,
    CannotWrite = 4,
    DamagedData = 5,
    NewerData = 6,
}

/// <summary>The service cannot start or save. The message contains the technical reason.</summary>
public sealed class ServiceException(ServiceError error, string message) : IOException(message)
{
    public ServiceError Error => error;

    /// <summary>Reads a line that <see cref="ToLine"/> has written. Returns null if the line is invalid.</summary>
    public static ServiceException? FromLine(string line)
    {
        string[] parts = line.Split(' ', 2);
        bool isValid = int.TryParse(parts[0], out int code) && parts.Length == 2;
        return isValid ? new ServiceException(ErrorOf(code), message: parts[1]) : null;
    }

    /// <summary>Returns the line with which a running service reports this problem to its clients.</summary>
    public string ToLine() => $"{(int)error} {Message.ReplaceLineEndings(" ")}\n";

    /// <summary>
    /// Returns the error for an exit code. If the process was killed, the code is one of the operating system, and the
    /// result is <see cref="ServiceError.Other"/>.
    /// </summary>
    public static ServiceError ErrorOf(int exitCode) =>
        Enum.IsDefined((ServiceError)exitCode) ? (ServiceError)exitCode : ServiceError.Other;

    public static ServiceError ErrorOf(Exception exception) =>
        exception switch
        {
            ServiceException known => known.Error,
            SqliteException { SqliteErrorCode: SQLITE_CORRUPT or SQLITE_NOTADB } => ServiceError.DamagedData,
            SqliteException { SqliteErrorCode: SQLITE_FULL or SQLITE_IOERR or SQLITE_READONLY or SQLITE_CANTOPEN } =>
                ServiceError.CannotWrite,
            IOException or UnauthorizedAccessException => ServiceError.CannotWrite,
            _ => ServiceError.Other,
        };
}
