-- Documents of persons and employments. The files lie in a document store outside; this says which there are.

create table FileStoreTab (
    fstId varchar(100) not null, -- the store's own
    fstObjType int not null, -- 1 of a person, 2 of an employment
    fstObjectGuid char(32),
    fstParentId int not null, -- kdoId
    fstDetailId int not null default 0, -- kdaId; 0: of the person
    fstFileName varchar(255),
    fstFileSize bigint,
    fstFileDate datetime,
    fstHistory varchar(MAX), -- a line for each event
    fstDeleted bit,
    primary key (fstId)
)
GO
create index FileStoreTab_fstParentId on FileStoreTab (fstParentId, fstDetailId)
GO
